// The selected diagram in the window, and which of its items a person is at.

import type { ShownItem, ShownText } from '#objects/diagrams/shown-items.ts';
import { writeClipboard } from '#pages/shared/clipboard/clipboard.ts';
import { choosePicture, pictureFillOf } from '#pages/shared/objects/commands/fill-commands.ts';
import type { InnerObjects } from '#pages/shared/objects/place/inner-handles.ts';
import type { InnerText } from '#pages/shared/objects/place/inner-text.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { resizeHandles } from '#shapes/place/object-frame.ts';
import type { DiagramEdit } from '#smartart/edit/diagram-edit.ts';
import type { DiagramFacts, KnownItem } from '#smartart/model/diagram-facts.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import type { DiagramHost } from './diagram-host.ts';
import { smartArtTextPaneFocusAfter } from './row-keys.ts';

export class DiagramDesk {
  readonly host: DiagramHost;
  readonly #moved: () => void;
  #inner: InnerObjects | undefined;
  #written: string | undefined;
  #isAsking = false;
  /** `shape` is the one that was clicked, where several show the item. */
  #chosen:
    | { readonly diagram: string; readonly item: string; readonly shape?: string | undefined }
    | undefined;

  /** Where the person was before adding the chosen item: back there when that is undone. */
  #before: string | undefined;

  /** `moved` is told that a person is at another item. */
  constructor(host: DiagramHost, moved: () => void) {
    this.host = host;
    this.#moved = moved;
  }

  /** Every change of the selection asks for them: whoever comes back to a diagram chooses its items anew. */
  facts(): DiagramFacts | undefined {
    const diagram = this.host.diagram();
    if (diagram !== undefined) return this.host.facts(diagram);
    this.#chosen = undefined;
    return undefined;
  }

  async edit(name: string, edit: DiagramEdit): Promise<void> {
    const diagram = this.host.diagram();
    if (diagram !== undefined) await this.host.edit(diagram, name, edit);
  }

  /** Puts one into the document, to be written in at once. */
  async insert(layoutId: string): Promise<void> {
    await this.host.insert(layoutId);
    this.write();
  }

  /** Opens the text pane and leads the keyboard there. */
  write(): void {
    this.#written = this.host.diagram();
    this.host.openText();
    this.#moved();
  }

  /**
   * A click on a shape of the selected diagram chooses its item, and a second one leads into its text. Where there is none
   * to be typed, a double click opens the text pane.
   */
  inside(inner: InnerObjects): InnerObjects {
    const { pick, point, chosen, open, place } = inner;
    const isDiagram = () => this.host.diagram() !== undefined;
    this.#inner = inner;
    inner.pick = at => {
      const found = this.#shown().findLast(({ box }) => isWithin(at, box));
      if (!found) {
        if (!isDiagram()) pick(at);
        else this.#leave();
      } else if (found.shape !== this.#shownItem()?.shape || !inner.type?.()) {
        this.choose(found.item, found.shape);
        if (found.takesPicture) this.host.do?.(this.#askPicture(found.shape));
      }
    };
    inner.point = async at => {
      if (!isDiagram()) await point?.(at);
      else if (!this.#chooseAt(at)) this.#leave();
    };
    inner.chosen = () => {
      if (!isDiagram()) return chosen();
      const item = this.#shownItem();
      const pulled = this.host.readOnly ? {} : { moves: true, handles: resizeHandles };
      return item && { box: item.box, ...pulled, ...(item.text && { text: this.#textOf(item, item.text) }) };
    };
    inner.place = to => {
      const item = isDiagram() ? this.#shownItem() : undefined;
      if (item) this.#place(item, to);
      else place?.(to);
    };
    inner.prompts = () => {
      const shown = this.#shown();
      const usual = shown.find(({ text }) => text)?.text;
      return shown.flatMap(({ text, box, takesPicture }) => {
        const asking = text ?? (takesPicture && usual ? { ...usual, value: '', box } : undefined);
        if (asking?.value !== '') return [];
        const { size, value: _, ...room } = asking;
        return [{ value: text ? tr('[Text]') : tr('[Picture]'), size, room }];
      });
    };
    inner.remove = () => isDiagram() && this.removeItem(this.#shownItem()?.item);
    inner.open = () => {
      if (!isDiagram()) open?.();
      else if (!inner.type?.() && !this.#shownItem()?.takesPicture) this.write();
    };
    return inner;
  }

  /** A second click may come before the first one's question. */
  async #askPicture(shape: string): Promise<void> {
    if (this.#isAsking || this.host.readOnly) return;
    this.#isAsking = true;
    try {
      await choosePicture(async picture =>
        this.edit(tr('Picture Fill'), { do: 'picture', shape, picture: await pictureFillOf(picture) }),
      );
    } finally {
      this.#isAsking = false;
    }
  }

  /** Whether a shape is there. */
  #chooseAt(at: Point): boolean {
    const found = this.#shown().findLast(({ box }) => isWithin(at, box));
    if (found) this.choose(found.item, found.shape);
    return found !== undefined;
  }

  /** The shapes that commands for letters are about: that of the chosen item, or all. */
  get lettered(): readonly ShownItem[] {
    const chosen = this.#shownItem() ?? this.#shapeAround();
    return chosen ? [chosen] : this.#shown().filter(({ letters }) => letters);
  }

  /** In which the chosen item stands as a line. */
  #shapeAround(): ShownItem | undefined {
    const shown = this.#shown();
    const [holder] = this.itemsAbove.flatMap(above => shown.findLast(({ item }) => item === above) ?? []);
    return holder;
  }

  /** Those that the chosen item belongs to, the nearest first. */
  get itemsAbove(): readonly string[] {
    const items = this.facts()?.items ?? [];
    const at = items.findIndex(({ id }) => id === this.chosen);
    let level = items[at]?.level ?? 0;
    return items
      .slice(0, Math.max(at, 0))
      .toReversed()
      .flatMap(item => {
        if (item.level >= level) return [];
        level = item.level;
        return [item.id];
      });
  }

  #place({ shape, box: from }: ShownItem, to: Box): void {
    const isSized = Math.hypot(to.width - from.width, to.height - from.height) > 1e-6;
    const edited = this.edit(isSized ? tr('Resize') : tr('Move'), { do: 'place', shape, from, to });
    this.host.do?.(edited);
  }

  #shown(): readonly ShownItem[] {
    return this.host.shown?.(this.host.diagram() ?? '') ?? [];
  }

  /** The shape that a person chose, or the last one that shows the chosen item. */
  #shownItem(): ShownItem | undefined {
    const of = this.#shown().filter(({ item }) => item === this.chosen);
    return of.find(({ shape }) => shape === this.#chosen?.shape) ?? of.at(-1);
  }

  #textOf({ shape }: ShownItem, { value, size, ...room }: ShownText): InnerText {
    const diagram = this.host.diagram();
    const take = (text: string) => {
      if (diagram === undefined) return;
      this.host.do?.(this.host.edit(diagram, tr('Typing'), { do: 'type', shape, text }));
    };
    return { value, size, room, take };
  }

  /** Whether the keyboard is meant for a diagram that was just made; told once. */
  takesKeyboard(diagram: string): boolean {
    const isMeant = this.#written === diagram;
    if (isMeant) this.#written = undefined;
    return isMeant;
  }

  /** The item that commands are about: the chosen one, or the last of the topmost. */
  get item(): KnownItem | undefined {
    const items = this.facts()?.items ?? [];
    const known = (wanted: string | undefined) => items.find(({ id }) => id === wanted);
    return known(this.chosen) ?? known(this.#before) ?? items.findLast(({ level }) => level === 0);
  }

  /** The item of the selected diagram that a person chose. */
  get chosen(): string | undefined {
    return this.#chosen?.diagram === this.host.diagram() ? this.#chosen?.item : undefined;
  }

  choose(item: string, shape?: string): void {
    const diagram = this.host.diagram();
    const isSame = this.#chosen?.item === item && this.#chosen.diagram === diagram;
    if (diagram === undefined || (isSame && (shape === undefined || shape === this.#chosen?.shape))) return;
    this.#chosen = { diagram, item, shape };
    this.host.went?.(diagram, item);
    this.#inner?.refresh?.();
    this.#moved();
  }

  /** The diagram as a whole is meant from then on. */
  #leave(): void {
    this.#chosen = undefined;
    this.#inner?.refresh?.();
    this.#moved();
  }

  /**
   * Keys for the item that has a frame in the diagram: it is deleted, or left. Letters typed at a shape without text are for
   * nothing else. Enter and F2 lead from the whole diagram to its texts. `true` when the key was used.
   */
  key({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
    if (ctrlKey || metaKey || altKey || this.host.diagram() === undefined) return false;
    const shown = this.#shownItem();
    if (!shown) {
      const enters = key === 'Enter' || key === 'F2';
      if (enters) this.write();
      return enters;
    }
    if (key === 'Delete' || key === 'Backspace') return this.removeItem(shown.item);
    if (key === 'Escape') this.#leave();
    return key === 'Escape' || (key.length === 1 && shown.text === undefined);
  }

  /**
   * Deletes one item and goes on to the next; `false` where that would leave nothing, so that the whole is meant. What is no
   * item, such as an arrow, comes and goes with others.
   */
  removeItem(item: string | undefined, name = tr('Delete')): boolean {
    const items = this.facts()?.items ?? [];
    if (item === undefined || items.length < 2 || this.host.readOnly) return false;
    if (!items.some(({ id }) => id === item)) return true;
    const others = items.filter(({ id }) => id !== item);
    const next = smartArtTextPaneFocusAfter('delete', item, items, others);
    const deleted = this.edit(name, { do: 'delete', item });
    this.host.do?.(deleted);
    if (next) this.choose(next);
    return true;
  }

  /** Copies or cuts the one item that has a frame in the diagram, as its text; nothing where the whole diagram is meant. */
  copyItem(cut: boolean): Promise<void> | undefined {
    const shown = this.#shownItem();
    if (!shown || (cut && !this.removeItem(shown.item, tr('Cut')))) return undefined;
    const text = shown.text?.value ?? '';
    return text === '' ? Promise.resolve() : writeClipboard({ text });
  }

  /** What is typed next goes to the chosen item: into its shape, or else into the text pane. */
  writeItem(): void {
    const [diagram, item] = [this.host.diagram(), this.chosen];
    if (diagram === undefined || item === undefined) return;
    if (this.#shownItem() || this.host.write?.(diagram, item)) this.host.openText();
    else this.write();
  }

  /** Adds an item beside the one that a person is at, and goes on to it. */
  async add(name: string, edit: Extract<DiagramEdit, { do: 'add' }>): Promise<void> {
    const before = this.facts()?.items ?? [];
    await this.edit(name, edit);
    const made = smartArtTextPaneFocusAfter('addAfter', edit.item ?? '', before, this.facts()?.items ?? []);
    if (!made) return;
    this.choose(made);
    this.#before = edit.item;
  }
}

const isWithin = ({ x, y }: Point, box: Box): boolean =>
  x >= box.x && x <= box.x + box.width && y >= box.y && y <= box.y + box.height;
