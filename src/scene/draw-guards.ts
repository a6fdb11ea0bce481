import { InstancedMesh, Object3D, type Skeleton, SkinnedMesh } from "three";

interface GuardedUpdate {
  own: () => void;
  called: boolean;
  once: () => void;
}

/** Between `begin` and `end` a skeleton updates its bones once, however many meshes and passes share it. */
export class SkeletonFrame {
  private readonly guards = new WeakMap<Skeleton, GuardedUpdate>();
  private readonly active = new Map<Skeleton, GuardedUpdate>();

  begin(scene: Object3D): void {
    scene.traverseVisible(this.wrap);
  }

  end(): void {
    for (const [skeleton, guard] of this.active) skeleton.update = guard.own;
    this.active.clear();
  }

  private readonly wrap = (object: Object3D): void => {
    if (!(object instanceof SkinnedMesh) || this.active.has(object.skeleton)) return;
    const guard = this.guardOf(object.skeleton);
    guard.called = false;
    object.skeleton.update = guard.once;
    this.active.set(object.skeleton, guard);
  };

  private guardOf(skeleton: Skeleton): GuardedUpdate {
    const known = this.guards.get(skeleton);
    if (known?.own === skeleton.update) return known;
    const guard: GuardedUpdate = {
      own: skeleton.update,
      called: false,
      once() {
        if (guard.called) return;
        guard.called = true;
        guard.own.call(skeleton);
      },
    };
    this.guards.set(skeleton, guard);
    return guard;
  }
}

/** Between `begin` and `end` an empty pool costs no draw call. */
export class EmptyInstances {
  private readonly hidden: Object3D[] = [];

  begin(scene: Object3D): void {
    scene.traverseVisible(this.hideIfEmpty);
  }

  end(): void {
    for (const mesh of this.hidden) mesh.visible = true;
    this.hidden.length = 0;
  }

  private readonly hideIfEmpty = (object: Object3D): void => {
    if (!(object instanceof InstancedMesh) || object.count > 0 || object.children.length > 0) return;
    object.visible = false;
    this.hidden.push(object);
  };
}

const plainUpdate = Object3D.prototype.updateMatrixWorld;

/** As three's `updateMatrixWorld`, but what is hidden waits until it is shown. */
export function updateShownMatrices(object: Object3D, parentMoved = false): void {
  if (!object.visible) {
    object.matrixWorldNeedsUpdate = true;
    return;
  }
  if (object.updateMatrixWorld !== plainUpdate) {
    object.updateMatrixWorld(parentMoved);
    return;
  }
  if (object.matrixAutoUpdate) object.updateMatrix();
  const moved = parentMoved || object.matrixWorldNeedsUpdate;
  if (moved && object.matrixWorldAutoUpdate) {
    if (object.parent) object.matrixWorld.multiplyMatrices(object.parent.matrixWorld, object.matrix);
    else object.matrixWorld.copy(object.matrix);
  }
  object.matrixWorldNeedsUpdate = false;
  for (const child of object.children) updateShownMatrices(child, moved);
}
