import "./encounter.css";
import { type Mesh, MeshStandardMaterial } from "three";
import { GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import type { Enemy } from "../../combat/enemies/enemy";
import { advanceIntent, shelfKickConfig, startIntent } from "../../combat/enemies/intents";
import { enemyKindTable } from "../../core/tables";
import { materialsOf, meshesOf } from "../../drawing/shapes/meshes";
import { iconMarkup, renderIcons } from "../../interface/icons";
import { html } from "../../interface/markup";
import { findIn, setMarkup } from "../../interface/writers";
import { kickFrame, kickMorphWeights, standFrame } from "../../models/crowd/pose";
import {
  encounterSound,
  loadEncounterAudio,
  playEncounterClip,
  playImpactThud,
  restEncounterAudio,
  stopEncounterSynth,
  stopEncounterVoice,
} from "./audio";
import { ShelfBreakEffect, shelfPoint } from "./shelf-break";
import { EncounterStreet } from "./street";

type Stage = "idle" | "radio" | "kick" | "reply" | "done";

const clip = { warning: 0, kick: 1, reply: 2 } as const;
const slowMotion = { scale: 0.26, held: 0.75, over: 1.25, gain: 1.48 } as const; // s after the impact
const pushConfig = { windup: 0.05, impact: 0.065, fading: 1.4 } as const;
const shakeConfig = { seconds: 0.35, reach: 0.055, speed: 65 } as const;
const swayConfig = { speed: 1.7, angle: 0.003 } as const; // rad
const longestFrame = 0.05; // s
const longAgo = 99; // s
const loadFailure = "Could not load Oskid. Please refresh.";

const play = findIn(document, "#play");
const mute = findIn(document, "#mute");
const status = findIn(document, "#status");
const caption = findIn(document, "#caption");
const reduced = matchMedia("(prefers-reduced-motion: reduce)").matches;

const oskid: Enemy = { id: 1, kind: "oskid", x: 0, z: 0, angle: 0, hp: 1150, maxHp: 1150, hit: 0, attack: 0, seed: 0 };
let stage: Stage = "idle";
let run = 0; // raised by every start and by hiding the page
let lastFrame = 0; // ms
let pageClock = 0; // s
let modelClock = 0; // s, slowed with the scene
let impactTime = -1; // on the page's clock
let model: Mesh | undefined;

function say(speaker: string, line: string): void {
  setMarkup(caption, html`<small>${speaker}</small>${line}`);
}

function allowPlay(allowed: boolean): void {
  play.toggleAttribute("disabled", !allowed);
}

function offerPlay(icon: string, text: string): void {
  setMarkup(play, html`${iconMarkup(icon)}${text}`);
  allowPlay(true);
}

async function loadOskidModel(): Promise<void> {
  try {
    const { scene } = await new GLTFLoader().loadAsync("./models/authored-oskid.glb");
    const mesh = meshesOf(scene).at(-1);
    if (mesh?.geometry.morphAttributes.position?.length !== kickFrame + 1) throw new Error("Oskid model unavailable");
    for (const material of materialsOf(mesh)) {
      if (material instanceof MeshStandardMaterial) material.color.set(0xdcc1ac);
    }
    mesh.scale.setScalar(enemyKindTable.oskid.size);
    mesh.castShadow = mesh.receiveShadow = true;
    street.scene.add(mesh);
    model = mesh;
    allowPlay(true);
    status.textContent = "OSKID / ENCOUNTER PREVIEW";
  } catch (error) {
    console.warn("Oskid's model failed to load", error);
    status.textContent = loadFailure;
  }
}

async function startEncounter(): Promise<void> {
  const started = ++run;
  allowPlay(false);
  status.textContent = "Preparing encounter...";
  try {
    await loadEncounterAudio();
  } catch (error) {
    console.warn("The encounter's sound failed to load", error);
    if (run !== started) return;
    status.textContent = "Audio unavailable. Tap to retry.";
    allowPlay(true);
    stage = "idle";
    return;
  }
  if (run !== started) return;
  stage = "radio";
  impactTime = -1;
  effect.reset();
  stopEncounterSynth();
  oskid.intent = undefined;
  say("RESCUE RADIO", "Rovan, watch his feet. That one kicks.");
  status.textContent = "HEAVY CONTACT";
  playEncounterClip(clip.warning, () => run === started && startShelfKick());
}

function startShelfKick(): void {
  stage = "kick";
  oskid.attack = 0;
  oskid.intent = undefined;
  startIntent(oskid, shelfPoint, true);
  say("OSKID", "Shelf kick!");
  status.textContent = "SHELF KICK / INCOMING";
  playEncounterClip(clip.kick);
}

function breakShelf(): void {
  impactTime = pageClock;
  caption.replaceChildren();
  status.textContent = "SHELF KICK / IMPACT";
  effect.strike(reduced);
  playImpactThud();
}

function playHeroReply(): void {
  stage = "reply";
  say("ROVAN", "Damn these zombies. They just keep coming.");
  status.textContent = "ROVAN / NOT IMPRESSED";
  playEncounterClip(clip.reply, finishEncounter);
}

function finishEncounter(): void {
  stage = "done";
  street.kickCone.visible = false;
  caption.replaceChildren();
  status.textContent = "OSKID 1 / SHELF 0";
  restEncounterAudio();
  offerPlay("RotateCcw", "Replay");
}

function toggleMute(): void {
  const muted = !encounterSound.muted;
  encounterSound.muted = muted;
  mute.title = muted ? "Enable sound" : "Mute sound";
  mute.setAttribute("aria-label", mute.title);
  setMarkup(mute, iconMarkup(muted ? "VolumeX" : "Volume2"));
  if (!muted) return;
  stopEncounterVoice();
  stopEncounterSynth();
  if (stage === "radio") startShelfKick();
  else if (stage === "reply") finishEncounter();
}

/** Without a model there is nothing to end, and nothing to replay. */
function leaveEncounter(): void {
  if (!document.hidden || !model) return;
  run++;
  stopEncounterVoice();
  stopEncounterSynth();
  oskid.intent = undefined;
  finishEncounter();
}

function sinceImpact(): number {
  return impactTime < 0 ? longAgo : pageClock - impactTime;
}

function timeScale(): number {
  const { scale, held, over, gain } = slowMotion;
  const since = sinceImpact();
  if (reduced || since > over) return 1;
  return scale + Math.max(0, since - held) * gain;
}

function animateOskid({ morphTargetInfluences: weights = [], rotation }: Mesh, dt: number): void {
  weights.fill(0);
  weights[standFrame] = 1;
  if (stage === "kick") {
    if (advanceIntent(oskid, dt) === "kick") breakShelf();
    kickMorphWeights(weights, oskid.intent);
    street.kickCone.visible = oskid.intent?.phase === "windup";
    if (!oskid.intent) playHeroReply();
  }
  rotation.z = reduced ? 0 : Math.sin(modelClock * swayConfig.speed) * swayConfig.angle;
}

function cameraPush(): number {
  if (reduced) return 0;
  if (impactTime >= 0) return pushConfig.impact * Math.exp(-pushConfig.fading * sinceImpact());
  return oskid.intent ? pushConfig.windup * (1 - oskid.intent.time / shelfKickConfig.windup) : 0;
}

function cameraShake(): number {
  const { seconds, reach, speed } = shakeConfig;
  const since = sinceImpact();
  if (reduced || since >= seconds) return 0;
  return Math.sin(speed * since) * reach * (1 - since / seconds);
}

function renderEncounterFrame(time: number): void {
  const passed = document.hidden ? 0 : Math.min(longestFrame, (time - lastFrame) / 1000);
  lastFrame = time;
  pageClock += passed;
  const dt = passed * timeScale();
  modelClock += dt;
  if (model) animateOskid(model, dt);
  effect.update(dt, reduced);
  street.draw(cameraPush(), cameraShake());
  requestAnimationFrame(renderEncounterFrame);
}

function openStreet(): EncounterStreet {
  try {
    const canvas = document.querySelector("canvas");
    if (!canvas) throw new Error("The page has no canvas.");
    return new EncounterStreet(canvas);
  } catch (error) {
    status.textContent = loadFailure; // no 3D drawing here
    throw error;
  }
}

renderIcons(document);
const street = openStreet();
const effect = new ShelfBreakEffect();
street.scene.add(effect.root);
play.addEventListener("click", startEncounter);
mute.addEventListener("click", toggleMute);
document.addEventListener("visibilitychange", leaveEncounter);
addEventListener("resize", () => street.fitEncounterView());
loadOskidModel();
requestAnimationFrame(renderEncounterFrame);
