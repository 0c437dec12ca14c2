// Editing the points of a shape: they are pulled, bent, added and deleted, and each of that is an edit.
import {
  bentNode,
  handleOf,
  lineNear,
  movedNode,
  type NodePath,
  type NodePlace,
  nodesOf,
  pathOf,
  turnedNode,
  withNodeNear,
  withoutNode,
} from '#drawing/outlines/nodes.ts';
import type { FreeformPath, Point } from '#drawing/outlines/outline.ts';
import { placedPaths } from '#drawing/outlines/write-outline.ts';
import type { DrawnObject, ObjectEditor } from '#pages/shared/objects/object-editor.ts';
import { openPopupMenu } from '#pages/shared/popups/popup-menu.ts';
import type { ObjectSurface } from '#pages/shared/surface/canvas-surface.ts';
import { drag } from '#pages/shared/surface/drag.ts';
import { fieldsBeside } from '#pages/shared/surface/late-presses.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import { tr } from '#types/tr.ts';
import { outlineOf } from './object-outline.ts';
import { OutlineSketch } from './outline-sketch.ts';
import { type PointEdit, pointMenu } from './point-menu.ts';

/** What an editor answers so that points can be edited in it. */
export interface PointStage {
  readonly surface: ObjectSurface;
  readonly editor: ObjectEditor;
  toSurface<Place extends ObjectFrame>(frame: Place): Place;
  fromSurface<Place extends ObjectFrame>(frame: Place): Place;
  /** Shows the handles of the selected objects anew: there are none while points are edited. */
  refresh(): void;
  /** Gives the object this outline, which counts in points where the object is seen. */
  reshape(name: string, object: DrawnObject, paths: readonly FreeformPath[]): void;
}

type Grip = NodePlace & { readonly side?: 'before' | 'after' };

export class PointEditing {
  readonly #stage: PointStage;
  readonly #sketch: OutlineSketch;
  readonly #grips: HTMLElement[] = [];
  /** The object whose points are edited. */
  #id: string | undefined;
  /** The point whose bends show, and which a key deletes. */
  #chosen: NodePlace | undefined;
  /** Keys mean points while these are edited. */
  #keys = new AbortController();
  /** What the last edit made, until the document shows it. */
  #made: { readonly from: DrawnObject['format']; readonly paths: readonly NodePath[] } | undefined;

  constructor(stage: PointStage) {
    this.#stage = stage;
    this.#sketch = new OutlineSketch(stage.surface);
    this.#sketch.element.addEventListener('pointerdown', event => this.#add(event));
    this.#sketch.element.addEventListener('contextmenu', event => {
      const line = lineNear(this.#paths(), stage.surface.pointAt(event));
      if (line) this.#menu(event, line);
    });
  }

  /** The selected object, when its points can be edited. */
  get object(): DrawnObject | undefined {
    const [only, ...others] = this.#stage.editor.selected();
    const isFree = only && others.length === 0 && !only.locks?.resize && !this.#stage.editor.readOnly;
    return isFree && outlineOf(only) ? only : undefined;
  }

  /** Selecting something else ends it. */
  get isOn(): boolean {
    return this.#id !== undefined && this.object?.id === this.#id;
  }

  toggle(): void {
    this.#id = this.isOn ? undefined : this.object?.id;
    this.#chosen = undefined;
    this.#made = undefined;
    this.#keys.abort();
    this.#keys = new AbortController();
    const { signal } = this.#keys;
    if (this.isOn) addEventListener('keydown', event => this.#press(event), { capture: true, signal });
    this.#stage.editor.changed();
    this.#stage.refresh();
  }

  /** Call again whenever the selected objects or the zoom changed. */
  show(paths = this.#paths()): void {
    // Who comes back to the object later selects it like any other.
    if (!this.isOn) this.#id = undefined;
    this.#sketch.show(paths.map(pathOf));
    const grips = gripsOf(paths, this.#chosen);
    while (this.#grips.length < grips.length) this.#grips.push(this.#newGrip());
    for (const [at, element] of this.#grips.entries()) {
      const grip = grips[at];
      element.hidden = !grip;
      if (!grip) continue;
      const node = paths[grip.path]!.nodes[grip.node]!;
      element.dataset.side = grip.side ?? 'point';
      element.dataset.chosen = String(!grip.side && isSameNode(grip, this.#chosen));
      const point = grip.side ? handleOf(paths, grip, grip.side)! : node.at;
      this.#stage.surface.place(element, { ...point, width: 0, height: 0 });
    }
  }

  /** As the surface counts. */
  #paths(): readonly NodePath[] {
    const object = this.isOn ? this.object : undefined;
    if (!object) return [];
    if (this.#made?.from === object.format) return this.#made.paths;
    this.#made = undefined;
    return placedPaths(outlineOf(object) ?? [], point => this.#placed(point, 'toSurface')).map(nodesOf);
  }

  #placed({ x, y }: Point, way: 'toSurface' | 'fromSurface'): Point {
    const place = this.#stage[way]({ x, y, width: 0, height: 0, rotation: 0 });
    return { x: place.x, y: place.y };
  }

  #edit(name: string, paths: readonly NodePath[]): void {
    const { object } = this;
    if (!object || paths.length === 0) return;
    this.#made = { from: object.format, paths };
    const outline = placedPaths(paths.map(pathOf), point => this.#placed(point, 'fromSurface'));
    this.#stage.reshape(name, object, outline);
    this.show();
  }

  #newGrip(): HTMLElement {
    const element = document.createElement('span');
    element.className = 'outline-point';
    const gripNow = () => gripsOf(this.#paths(), this.#chosen)[this.#grips.indexOf(element)]!;
    element.addEventListener('contextmenu', event => this.#menu(event, gripNow()));
    element.addEventListener('pointerdown', event => {
      event.stopPropagation();
      if (event.button !== 0) return;
      event.preventDefault();
      const grip = gripNow();
      if (event.ctrlKey && !grip.side) this.#remove(grip);
      else this.#pull(grip, event);
    });
    element.addEventListener('dblclick', event => {
      event.stopPropagation();
      const grip = gripNow();
      if (!grip.side) this.#edit(tr('Change Point'), turnedNode(this.#paths(), grip));
    });
    this.#stage.surface.overlay.append(element);
    return element;
  }

  #pull(grip: Grip, start: PointerEvent): void {
    const before = this.#paths();
    if (!grip.side) this.#chosen = { path: grip.path, node: grip.node };
    let now: readonly NodePath[] | undefined;
    drag(this.#stage.surface, start, {
      move: (point, event) => {
        if (!now && Math.hypot(event.clientX - start.clientX, event.clientY - start.clientY) < 3) return;
        now = grip.side
          ? bentNode(before, grip, grip.side, point, event.altKey)
          : movedNode(before, grip, point);
        this.show(now);
      },
      end: cancelled => {
        if (now && !cancelled) this.#edit(tr('Move Point'), now);
        else this.show();
      },
    });
  }

  /** A press on the line puts a point there, which follows the pointer. */
  #add(event: PointerEvent): void {
    // The surface would select something else, also for the menu.
    event.stopPropagation();
    if (event.button !== 0) return;
    event.preventDefault();
    const made = withNodeNear(this.#paths(), this.#stage.surface.pointAt(event));
    if (!made) return;
    this.#chosen = made.place;
    this.#edit(tr('Add Point'), made.paths);
  }

  /** Of a point, or of the line behind it when `t` tells how far along that is. */
  #menu(event: MouseEvent, at: NodePlace & { readonly t?: number }): void {
    event.preventDefault();
    event.stopPropagation();
    const place = { path: at.path, node: at.node, ...(at.t !== undefined && { t: at.t }) };
    if (at.t === undefined) {
      this.#chosen = place;
      this.show();
    }
    const edit = (name: string, made: PointEdit) => {
      this.#chosen = made.place && { path: made.place.path, node: made.place.node };
      this.#edit(name, made.paths);
    };
    const { entries, commands } = pointMenu(this.#paths(), place, edit, () => this.toggle());
    const { element } = this.#stage.surface;
    const host = element.closest<HTMLElement>('[data-document]') ?? element;
    openPopupMenu(host, { x: event.clientX, y: event.clientY }, entries, commands, id => {
      void commands.get(id)?.run();
    });
  }

  #remove(place: NodePlace): void {
    this.#chosen = undefined;
    this.#edit(tr('Delete Point'), withoutNode(this.#paths(), place));
  }

  #press(event: KeyboardEvent): void {
    if (!this.isOn || !this.#sketch.element.isConnected) this.#keys.abort();
    const isHere = this.isOn && this.#sketch.element.getClientRects().length > 0;
    const isDeleting = event.key === 'Delete' || event.key === 'Backspace';
    if (
      !isHere ||
      !isForDocument(event.target as Element) ||
      !(event.key === 'Escape' || (isDeleting && this.#chosen))
    )
      return;
    event.preventDefault();
    event.stopPropagation();
    if (isDeleting) this.#remove(this.#chosen!);
    else this.toggle();
  }
}

/** Cells take the keys of a sheet, and those for its objects too. */
const cells = '.cell-field textarea';

/** Fields, panes and menus have their keys for themselves, also where they lie over the document. */
const isForDocument = (target: Element): boolean =>
  target === document.body ||
  target.matches(cells) ||
  (target.closest('[data-document]') !== null && !target.closest(`${fieldsBeside}, [role=menu], .pane`));

const isSameNode = (one: NodePlace, other: NodePlace | undefined) =>
  one.path === other?.path && one.node === other.node;

/** Every point, and the bends of the chosen one. */
function gripsOf(paths: readonly NodePath[], chosen: NodePlace | undefined): readonly Grip[] {
  const points = paths.flatMap(({ nodes }, path) => nodes.map((_, node): Grip => ({ path, node })));
  const sides = (['before', 'after'] as const).filter(side => chosen && handleOf(paths, chosen, side));
  return [...points, ...sides.map((side): Grip => ({ ...chosen!, side }))];
}
