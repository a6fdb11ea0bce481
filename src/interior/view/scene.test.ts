import { readFileSync } from "node:fs";
import { InstancedMesh, Matrix4, MeshStandardMaterial, Raycaster, Scene, Vector3, WebGLRenderer } from "three";
import { GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import { afterEach, expect, test, vi } from "vitest";
import { stubCanvas } from "../../../tests/blank-canvas";
import { framedBox } from "../../../tests/framed-box";
import { createRun, type RunState } from "../../core/run-state";
import { defaultSettings, type GameSettings } from "../../core/saves/settings";
import { districts } from "../../core/tables";
import { FieldCharacters } from "../../models/crowd/characters";
import { absoluteMorphs, addRecoilFrame, addStrikeFrame } from "../../models/crowd/frames";
import { standingEye } from "../eye";
import { stairHeight } from "../plan";
import { WallCaster } from "../rays";
import { createBreach, createInterior, createInteriorEnemy, type InteriorState } from "../record";
import { interiorSolids } from "../solids";
import { FirstPersonHands } from "./hands";
import { InteriorScene } from "./scene";
import { Tracers } from "./tracers";
import { WeaponHandling } from "./weapon-handling";

stubCanvas();
vi.stubGlobal("innerWidth", 1280);
vi.stubGlobal("innerHeight", 720);
afterEach(() => void vi.restoreAllMocks());

function openScene(district = 0): {
  scene: InteriorScene;
  run: RunState;
  interior: InteriorState;
  settings: GameSettings;
} {
  const interiorCharacters = new FieldCharacters();
  const walker = addRecoilFrame(addStrikeFrame(absoluteMorphs(framedBox(10))));
  interiorCharacters.addCrowd("zombie", { geometry: walker, material: new MeshStandardMaterial() }, undefined, 40);
  const settings: GameSettings = { ...defaultSettings };
  const renderer: WebGLRenderer = Object.create(WebGLRenderer.prototype);
  const run = createRun(district);
  run.breach = createBreach(district, { x: 0, z: 0 });
  const interior = createInterior(district, false);
  run.breach.interior = interior;
  interior.enemies = [createInteriorEnemy(1, "walker", -6, 4, 0), createInteriorEnemy(2, "walker", -4, 2, 0)];
  const scene = new InteriorScene(
    { renderer, interiorCharacters, settings, scene: new Scene() },
    district,
    "Any house",
  );
  scene.update(run, 0);
  return { scene, run, interior, settings };
}

function instance(mesh: InstancedMesh, index: number): Matrix4 {
  const matrix = new Matrix4();
  mesh.getMatrixAt(index, matrix);
  return matrix;
}

function poolOf(scene: InteriorScene, name: string): InstancedMesh {
  const pool = scene.scene.getObjectByName(name);
  if (!(pool instanceof InstancedMesh)) throw new Error(`There is no pool ${name}`);
  return pool;
}

test("the scope takes the weapon away and narrows the view, and its shots start where they are told to", () => {
  const { scene, run, interior } = openScene();
  const { weapons, muzzle } = scene.weaponView;
  scene.shot("rifle", { x: 0, y: 0, z: 0 }, { x: 0, y: 0, z: -9 }, false);
  scene.update(run, 0.01);
  expect(muzzle.visible).toBe(true);
  interior.scope = true;
  scene.update(run, 0.01);
  expect([weapons.visible, muzzle.visible]).toEqual([false, false]);
  expect(scene.camera.fov).toBeCloseTo(24.5, 1);
});

test("a finisher takes its victim out of the crowd until he stands again, and reduced motion begins none", () => {
  const { scene, run, interior, settings } = openScene();
  const begin = vi.spyOn(scene.finishers, "begin").mockReturnValue(true);
  const crowd = () => {
    scene.update(run, 0.02);
    return poolOf(scene, "interior-contact-shadows").count - 2; // the survivor's and the dog's
  };
  const [victim] = interior.enemies;
  expect(crowd()).toBe(2);
  victim.hp = 0;
  settings.reducedMotion = true;
  scene.finish(victim, "sword");
  expect(begin).not.toHaveBeenCalled();
  settings.reducedMotion = false;
  scene.finish(victim, "sword");
  expect(crowd()).toBe(1);
  victim.hp = 10;
  expect(crowd()).toBe(2);
});

test("everybody in a building stands on a shadow, also the brothers", () => {
  const { scene, run, interior } = openScene(districts.blackwater);
  const shadows = () => {
    scene.update(run, 0.02);
    return poolOf(scene, "interior-contact-shadows").count;
  };
  expect(shadows()).toBe(3); // two walkers and the dog
  interior.personal = true;
  expect(shadows()).toBe(5);
  Object.assign(interior, { x: 3, y: 0, z: 7 }); // in Corrick, who then isn't drawn
  expect(shadows()).toBe(4);
});

test.each([districts.ironworks, districts.blackwater])(
  "what the hero fetches in district %i is there until he has it",
  (district) => {
    const { scene, run, interior } = openScene(district);
    const thing = scene.scene.getObjectByName("interior-errand");
    expect(thing?.visible).toBe(true);
    interior.secured = true;
    scene.update(run, 0);
    expect(thing?.visible).toBe(false);
  },
);

test("a grenade that leaves the hero's hand doesn't fill his view", () => {
  const { scene, run, interior } = openScene();
  const at = { x: interior.x, y: standingEye, z: interior.z - 0.2 };
  interior.projectiles = [{ ...at, vx: 0, vy: 0, vz: -12, age: 0, kind: "grenade" }];
  scene.update(run, 0);
  const balls = scene.scene.getObjectByName("interior-projectiles");
  if (!(balls instanceof InstancedMesh)) throw new Error("There are no projectiles");
  balls.computeBoundingSphere();
  expect(balls.boundingSphere?.radius).toBeLessThan(0.02);
});

test("a bomb lies in sight wherever on the stairs it was placed", () => {
  const { scene, run, interior } = openScene();
  const treads = new WallCaster(interiorSolids(0));
  for (let z = 7.9; z > -8; z -= 0.1) {
    interior.mines = [{ x: 7.8, y: stairHeight(7.8, z, 0), z, armed: 0 }];
    scene.update(run, 0);
    const { y } = new Vector3().setFromMatrixPosition(instance(poolOf(scene, "interior-bombs"), 0));
    expect(treads.hit({ x: 7.8, y, z }, { x: 0, y: -1, z: 0 }, 1)).toBeLessThan(0.07);
  }
});

test.each([0, -0.7, 0.5])("flames leave the muzzle also at a pitch of %f, and none hang in the scope", (pitch) => {
  const { scene, run, interior } = openScene();
  const { weaponCamera, muzzle } = scene.weaponView;
  run.player.weapon = "flamethrower";
  interior.pitch = pitch;
  scene.update(run, 0.01);
  scene.flame();
  scene.update(run, 0.001);
  const flames = scene.scene.getObjectByName("flamethrower-stream");
  if (!(flames instanceof InstancedMesh)) throw new Error("There are no flames");
  flames.updateWorldMatrix(true, false);
  const first = new Vector3().setFromMatrixPosition(flames.matrix.clone().multiply(instance(flames, 0)));
  const seen = first.project(scene.camera);
  expect(seen.distanceTo(muzzle.position.clone().project(weaponCamera).setZ(seen.z))).toBeLessThan(0.15);
  interior.scope = true;
  scene.update(run, 0.001);
  expect(flames.count).toBe(0);
});

test.each([
  ["a grenade's blast beside the hero leaves him the view", 1.5, 5.5, 1.1],
  ["a plasma bolt's flash is no wider than its blast", 8, 1.5, 1.51],
])("%s", (_name, distance, reach, widest) => {
  const { scene, run, interior } = openScene();
  const flash = scene.scene.getObjectByName("interior-blast-flash");
  scene.explosion({ x: interior.x + distance, y: 0, z: interior.z }, reach);
  for (let frame = 0; frame < 20; frame++) {
    scene.update(run, 0.02);
    expect(flash?.scale.x).toBeLessThan(widest);
  }
});

test("the light of a bomb passes over whoever stands on it, but not from a step away, nor does a bolt of plasma's", () => {
  const { scene, run, interior } = openScene();
  const flash = scene.scene.getObjectByName("interior-blast-flash");
  if (!flash) throw new Error("There is no flash");
  const blasts = [
    { away: 0, reach: 6 },
    { away: 1.2, reach: 6 },
    { away: 0, reach: 1.5 },
  ];
  const isAround = blasts.map(({ away, reach }) => {
    scene.explosion({ x: interior.x + away, y: 0, z: interior.z }, reach);
    scene.update(run, 0.02);
    flash.updateMatrixWorld();
    const ahead = new Raycaster(scene.camera.position, new Vector3(0, 0, -1));
    const isMet = ahead.intersectObject(flash).length > 0;
    scene.update(run, 0.5);
    return isMet;
  });
  expect(isAround).toEqual([true, false, false]);
});

test.each([
  [0.5, 0],
  [4.3, 3],
  [20, 6],
  [-4.3, 3], // behind the hero
])("a way of %f m has %i arrows, which point along it", (distance, count) => {
  const { scene, run, interior } = openScene();
  scene.routeTarget = { x: interior.x, y: 0, z: interior.z - distance };
  scene.update(run, 0);
  const arrows = poolOf(scene, "interior-route-arrows");
  expect(arrows.count).toBe(count);
  for (let arrow = 0; arrow < count; arrow++) {
    const tip = new Vector3(0, 0, -1).transformDirection(instance(arrows, arrow));
    expect(tip.z).toBeCloseTo(-Math.sign(distance));
  }
});

test("more tracers than there is room for replace the oldest, and all fade", () => {
  const tracers = new Tracers();
  for (let shot = 0; shot < 70; shot++) tracers.add(new Vector3(shot), new Vector3(), "bullet");
  tracers.update(0);
  expect(tracers.mesh.geometry.drawRange.count).toBe(128);
  expect(tracers.mesh.geometry.attributes.position.getX(0)).toBe(6);
  tracers.update(0.11);
  expect(tracers.mesh.geometry.drawRange.count).toBe(0);
});

test("a weapon is at rest when the building opens, rises when it is drawn later, kicks, and holds still on wish", () => {
  const handling = new WeaponHandling();
  const still = { x: 0, y: 0, z: 0, pitch: 0, yaw: 0, roll: 0 };
  handling.look(Number.NaN, Number.NaN);
  const atRest = { ...handling.update(0, 0, "rifle", false) };
  for (const value of Object.values(atRest)) expect(value).toBeCloseTo(0);
  expect(handling.update(0.01, 0, "rocket", false).y).toBeLessThan(-0.1);
  for (let frame = 0; frame < 6; frame++) handling.update(0.05, 0, "rocket", false);
  expect(handling.update(0, 0, "rocket", false).y).toBeCloseTo(0);
  for (let shot = 0; shot < 3; shot++) handling.fire("rocket");
  expect(handling.update(0, 0, "rocket", false).z).toBeCloseTo(0.13);
  expect(handling.update(0, 1, "rocket", true)).toEqual(still);
});

test.each([60, 144])("at %i pictures a second a running saw stays out and shakes, and then comes back", (rate) => {
  const { scene, run } = openScene();
  run.player.weapon = "chainsaw";
  scene.update(run, 0);
  const { weaponView } = scene;
  const places = (strokes: number, seconds: number) => {
    const xs: number[] = [];
    for (let picture = 0, struck = 0; picture < seconds * rate; picture++) {
      if (struck < strokes && picture / rate >= struck / 12) {
        weaponView.attack("chainsaw");
        struck++;
      }
      scene.update(run, 1 / rate);
      xs.push(weaponView.weapon?.position.x ?? Number.NaN);
    }
    return xs;
  };
  const rest = places(0, 0.1)[0];
  expect(rest - Math.min(...places(1, 1))).toBeGreaterThan(0.3);
  const running = places(12, 1).slice(rate / 4);
  expect(Math.max(...running) - Math.min(...running)).toBeLessThan(0.05);
  expect(places(0, 1).at(-1)).toBeCloseTo(rest);
});

test("a sword that strikes anew before it is back doesn't leap across the view, and a gun after it is in its place", () => {
  const { scene, run } = openScene();
  run.player.weapon = "sword";
  scene.update(run, 0);
  const { weaponView } = scene;
  const place = () => weaponView.weapon?.position.x ?? Number.NaN;
  for (let picture = 0; picture < 60; picture++) {
    if (picture % 13 === 0) weaponView.attack("sword");
    const before = place();
    scene.update(run, 1 / 60);
    expect(Math.abs(place() - before)).toBeLessThan(0.1);
  }
  run.player.weapon = "rifle";
  weaponView.attack("rifle");
  scene.update(run, 1 / 60);
  expect(place()).toBeGreaterThan(0.2);
});

test("without their file the hands are plain ones, and the next building has the real ones", async () => {
  const file = readFileSync("public/models/fps-hands-v1.glb");
  expect(file.length).toBeLessThan(300_000);
  vi.stubGlobal("self", globalThis);
  const model = await new GLTFLoader().parseAsync(new Uint8Array(file).buffer, "");
  const load = vi.spyOn(GLTFLoader.prototype, "loadAsync").mockRejectedValueOnce(new Error("blocked"));
  load.mockResolvedValue(model);
  const warning = vi.spyOn(console, "warn").mockReturnValue();

  const plain = new FirstPersonHands();
  await plain.prepare();
  expect(warning).toHaveBeenCalledOnce();
  expect(plain.hands.every(({ children }) => children.length === 1)).toBe(true);
  const authored = new FirstPersonHands();
  await authored.prepare();
  expect([plain.diagnostics().authored, authored.diagnostics().authored]).toEqual([false, true]);
});

test("no more than three blasts flash up in a second, however quickly bolts burst and shots land", () => {
  const { scene, run } = openScene();
  const at = { x: -6, y: 1, z: 4 };
  const flash = scene.scene.getObjectByName("interior-blast-flash");
  let flashes = 0;
  let size = Infinity;
  for (let frame = 0; frame < 60; frame++) {
    if (frame % 6 === 0) scene.explosion(at, 1.5);
    if (frame % 6 === 3) scene.shot("rifle", at, at, true);
    scene.update(run, 1 / 60);
    const shown = flash?.visible ? flash.scale.x : Infinity;
    if (shown < size) flashes++;
    size = shown;
  }
  expect(flashes).toBeGreaterThan(0);
  expect(flashes).toBeLessThanOrEqual(3);
});
