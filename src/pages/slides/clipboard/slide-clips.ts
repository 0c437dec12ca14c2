// Copy, cut and paste: of text, shapes and slides, within a presentation, between windows and with other programs.

import { toBase64 } from '#core/bytes/base64.ts';
import { isSameValue } from '#drawing/write/characters.ts';
import type { ChartEditor } from '#pages/charts/chart-editor.ts';
import { unpackChart } from '#pages/charts/data/copied-chart.ts';
import { copyPicture } from '#pages/output/pictures/copy-picture.ts';
import {
  type ClipboardContent,
  followCopy,
  readClipboard,
  writeClipboard,
} from '#pages/shared/clipboard/clipboard.ts';
import type { DiagramDesk } from '#pages/shared/diagrams/diagram-desk.ts';
import { copyFromEquation, pasteInEquation } from '#pages/shared/equations/equation-clipboard.ts';
import { objectsElsewhere } from '#pages/shared/objects/copied-elsewhere.ts';
import {
  type CopiedParts,
  type CopiedShape,
  type PackedCopy,
  unpackCopied,
} from '#pages/shared/objects/copied-shapes.ts';
import { putReadable } from '#pages/shared/pictures/picked-pictures.ts';
import { isClip } from '#pages/slides/clips/clip-files.ts';
import { insertClipFiles } from '#pages/slides/clips/insert-clip.ts';
import { deleteSlides } from '#pages/slides/deck/change-slides.ts';
import { masterDeck } from '#pages/slides/masters/master-deck.ts';
import { insertSlides } from '#pages/slides/other-decks/insert-slides.ts';
import { deleteInner, deleteSelected } from '#pages/slides/shapes/delete-selected.ts';
import { commonFrame } from '#pages/slides/shapes/frames.ts';
import {
  insertPictures,
  insertTable,
  newTableId,
  pictureSlot,
  readPicture,
  slotFor,
} from '#pages/slides/shapes/insert-content.ts';
import { innerShapes, nothing } from '#pages/slides/shapes/selection.ts';
import { membersOf } from '#pages/slides/shapes/shape-tree.ts';
import type { WaitingKeys } from '#pages/slides/slide-editor.ts';
import type { FormatPainter } from '#pages/slides/typing/format-painter.ts';
import type { FormattedText } from '#pages/slides/typing/text-format.ts';
import { isCaret } from '#pages/slides/typing/text-range.ts';
import { textOver } from '#pages/slides/typing/text-typing.ts';
import { insertWorksheet } from '#pages/slides/worksheets/held-worksheets.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';
import { cutToCells, readCellTexts } from './copied-cells.ts';
import { fileOf, openTextContent, shapesContent, slidesContent, textContentOf } from './copied-content.ts';
import { fillCells } from './fill-cells.ts';
import { type PastedTable, tableOfHtml } from './html-table.ts';
import { intoSlide } from './into-slide.ts';
import { copyOf, joinedCopies } from './joined-copies.ts';
import { type CutSlides, linksToCut } from './links-to-cut.ts';
import { groundFor, type Piece, piecesOfHtml, piecesOnSlide } from './mixed-content.ts';
import { pasteFormattedText, pasteText } from './paste-text.ts';
import { editsOf, settingsOf, textsOf } from './pasted-table.ts';
import { selectionPicture } from './selection-picture.ts';

/** A copy stands a little beside its original. */
const aside = 12;

type CloneSource = { readonly slideIndex: number } | { readonly partPath: string };

interface Distance {
  readonly x: number;
  readonly y: number;
}

interface ClipsView extends FormattedText {
  readonly charts: ChartEditor;
  readonly diagrams: DiagramDesk;
  readonly painter: FormatPainter;
  readonly keys: WaitingKeys;
}

export class SlideClips {
  /** The last copies that were made beside their originals, and where those stood. */
  #duplicated: { readonly ids: readonly number[]; readonly from: Distance } | undefined;
  readonly #view: ClipsView;
  /** How often the shapes on the clipboard were pasted where they came from. */
  #pasted = 0;
  /** The shapes that were copied last, with their members, as they were then. */
  #copied: readonly SlideShape[] = [];
  /** The slides on the clipboard, when they were cut here. */
  #cutSlides: CutSlides | undefined;

  constructor(view: ClipsView) {
    this.#view = view;
  }

  /** A key press or menu of the browser; the clipboard is filled a moment later. */
  event(event: ClipboardEvent): void {
    event.preventDefault();
    const { keys } = this.#view;
    const { type } = event;
    // The event is empty by the time that letters before it are in their texts; the clipboard isn't.
    const given = keys.isLate ? undefined : event;
    const films = filmsOf(event);
    const work = () =>
      type === 'paste' ? this.#paste(films, given) : type === 'cut' ? this.cut() : this.copy();
    this.#view.do(Promise.resolve(keys.behindTyped(work)));
  }

  /** Letters that come behind it stand behind what is pasted. */
  #paste(films: readonly File[], event: ClipboardEvent | undefined): Promise<void> {
    const view = this.#view;
    return view.keepKeysFor(films.length > 0 ? insertClipFiles(view, films) : this.paste(event));
  }

  async copy(): Promise<void> {
    const { equations } = this.#view;
    if (equations.editor.isOpen) return copyFromEquation(equations, false);
    this.#pasted = 0;
    this.#cutSlides = undefined;
    this.#view.painter.drop();
    await followCopy(this.#content().then(content => content && writeClipboard(content)));
  }

  /** Puts nothing but a picture of the selection on the clipboard, also with its lines and letters. */
  async copyPicture(): Promise<void> {
    const picture = await selectionPicture(this.#view);
    if (!picture) return;
    const [png, scene] = await Promise.all([
      picture.canvas.convertToBlob({ type: 'image/png' }),
      picture.scene(),
    ]);
    await copyPicture({ picture: png, pictureSize: picture.size, scene });
  }

  async cut(): Promise<void> {
    const { equations } = this.#view;
    if (equations.editor.isOpen) return copyFromEquation(equations, true);
    await this.#view.keepKeysFor(this.#cut());
  }

  /** What was copied goes, and not what is selected by the time the clipboard has it. */
  async #cut(): Promise<void> {
    const view = this.#view;
    const { isInThumbnails, showsMasters, slideSelection, current, selection, typing } = view;
    const { state } = view.editor;
    const { open } = typing;
    const inner = this.#inner;
    await this.copy();
    if (view.editor.state !== state || view.showsMasters !== showsMasters) return;
    if (isInThumbnails) {
      if (showsMasters) return;
      this.#cutSlides = { deck: view.editor.deck, slides: slideSelection };
      await deleteSlides(view, slideSelection, tr('Cut'));
    } else if (inner.length > 0) {
      const isStillChosen = isSameValue(view.selection.shapes, selection.shapes);
      const isAll = isStillChosen && !deleteInner(view, inner, tr('Cut'));
      if (isAll) deleteSelected(view, current, selection, tr('Cut'));
    } else if (!open) deleteSelected(view, current, selection, tr('Cut'));
    else if (view.current === current && !isCaret(open.range))
      typing.write(tr('Cut'), open, textOver(open, open.range, ''));
  }

  /** The shapes that have frames in a diagram. */
  get #inner(): readonly SlideShape[] {
    const { isInThumbnails, slide, selection, typing } = this.#view;
    return isInThumbnails || typing.open ? [] : innerShapes(slide, selection);
  }

  /**
   * Copies the selected shapes beside themselves. Who moves a copy and copies it again gets the next one as far away, and
   * so a row of them.
   */
  async duplicate(by: Distance = this.#nextStep()): Promise<void> {
    const { slide, selected } = this.#view;
    const from = commonFrame(selected);
    if (!slide || !from) return;
    await this.#addShapes(
      tr('Duplicate'),
      joinedCopies(slide.index, selected, ({ id }) => ({
        type: 'shape.clone',
        slideIndex: slide.index,
        sourceShapeId: String(id),
        translation: by,
      })),
    );
    this.#duplicated = { ids: this.#view.selection.shapes, from };
  }

  #nextStep(): Distance {
    const { selected, selection } = this.#view;
    const { ids, from } = this.#duplicated ?? {};
    const now = commonFrame(selected);
    const isCopy = ids?.length === selection.shapes.length && ids.every(id => selection.shapes.includes(id));
    return isCopy && from && now ? { x: now.x - from.x, y: now.y - from.y } : { x: aside, y: aside };
  }

  /** `plain`: text without any look of its own. */
  async paste(event?: ClipboardEvent, plain = false, keepsLooks = false): Promise<void> {
    const content = await readClipboard(event);
    const { text, html } = content;
    const view = this.#view;
    // A slide that was just added shows its placeholders a moment later.
    if (!view.editor.isForeseen) await view.editor.applied();
    if (view.equations.editor.isOpen)
      pasteInEquation(view.equations, { ...(html && !plain && { html }), ...(text && { text }) });
    else if (plain) await this.#pastePlain(content);
    else await this.#pasteContent(content, keepsLooks);
  }

  async #pastePlain({ html, text }: ClipboardContent): Promise<void> {
    const table = this.#tableIn(html, false);
    if (table && fillCells(this.#view, textsOf(table))) return;
    if (text) await pasteText(this.#view, text);
  }

  async #pasteContent(content: ClipboardContent, keepsLooks: boolean): Promise<void> {
    const { own = {}, html, text, picture, pictureSize, pictures } = content;
    const view = this.#view;
    const packed = own.slides && unpackCopied(own.slides);
    if (packed?.copied.kind === 'slides') return this.#pasteSlides(packed, false);
    const cells = readCellTexts(own['slide-cells']);
    if (cells && fillCells(this.#view, cells)) return;
    if (packed && (packed.file.length > 0 || this.#originOf(packed.copied)))
      return this.#pasteShapes(packed.file, packed.copied, keepsLooks);
    const table = this.#tableIn(html, keepsLooks);
    if (table && fillCells(this.#view, textsOf(table))) return;
    const { open } = view.typing;
    // What isn't text stands on the slide, also when somebody writes there.
    if (await this.#pasteObject(content, keepsLooks)) return;
    if (picture && !(open && text))
      return putReadable(
        pictures ?? [picture],
        each => readPicture(each, pictureSize),
        read => insertPictures(view, read),
      );
    // There is no text that cells could join in an empty placeholder: they fill it as a table.
    const isFilled = open?.lines.some(({ text }) => text !== '');
    if (table && !isFilled) return this.#pasteTable(table, keepsLooks);
    const pieces = html && !open && !own['slide-text'] ? await piecesOfHtml(html, keepsLooks) : [];
    if (pieces.some(({ kind }) => kind !== 'text')) return this.#pastePieces(pieces, keepsLooks);
    await pasteFormattedText(view, content, keepsLooks);
  }

  /** A single cell is text like any other where somebody types. */
  #tableIn(html: string | undefined, keepsLooks: boolean): PastedTable | undefined {
    const table = html ? tableOfHtml(html, keepsLooks) : undefined;
    const isText = this.#view.typing.open && table?.values.length === 1 && table.values[0]!.length === 1;
    return isText ? undefined : table;
  }

  /** A chart, a worksheet or drawn objects; tells whether there was any. */
  async #pasteObject({ own = {}, text }: ClipboardContent, keepsColors: boolean): Promise<boolean> {
    const view = this.#view;
    const chart = unpackChart(own.chart);
    if (chart) {
      await view.charts.host.paste?.({ ...chart, keepsColors });
      return true;
    }
    if (own.worksheet) {
      await insertWorksheet(view, tr('Paste'), own.worksheet);
      return true;
    }
    const isDrawn = own.objects || (own.word && !text?.trim());
    const objects = isDrawn ? await objectsElsewhere(own) : undefined;
    return objects !== undefined && this.#pasteObjects(objects);
  }

  #pasteTable(table: PastedTable, keepsLooks: boolean): Promise<void> {
    const view = this.#view;
    const frame = { slideIndex: view.current, frameId: newTableId };
    return insertTable(view, table.values, {
      name: tr('Paste'),
      table: settingsOf(table, keepsLooks),
      more: editsOf(table, frame, keepsLooks),
    });
  }

  /** Slides bring their design along, and everything else the look that it had there. */
  async pasteWithDesign(): Promise<void> {
    const { own = {} } = await readClipboard();
    const packed = own.slides && unpackCopied(own.slides);
    if (packed?.copied.kind !== 'slides') return this.paste(undefined, false, true);
    return this.#pasteSlides(packed, true);
  }

  /** All of it is what is selected now, whatever the person goes on with. */
  async #content(): Promise<ClipboardContent | undefined> {
    const view = this.#view;
    const { slide, selected, selection, typing } = view;
    if (!slide) return undefined;
    if (view.isInThumbnails) return slidesContent(view);
    if (typing.open) return openTextContent(view, slide, typing.open);
    if (selection.shapes.length === 0) return undefined;
    const inner = this.#inner;
    if (inner.length > 0) {
      // A shape of a diagram is none without it: what stands alone is its text.
      const written = inner.filter(({ textContent }) => textContent !== '');
      const lines = written.flatMap(({ textLines = [] }) => textLines);
      const text = written.map(({ textContent }) => textContent).join('\n');
      return text === '' ? undefined : textContentOf(view, slide, lines, text);
    }
    this.#copied = selected.flatMap(shape => [shape, ...membersOf(slide, shape)]);
    return shapesContent(view, slide);
  }

  /** Within a presentation, slides keep their design in any case. */
  #pasteSlides({ file, copied }: PackedCopy, keepsDesign: boolean): Promise<void> {
    const isOwn = copied.docId === this.#view.docId;
    const keepSourceFormatting = keepsDesign || isOwn;
    const cut = isOwn ? this.#cutSlides : undefined;
    return insertSlides(this.#view, tr('Paste'), {
      file,
      count: copied.count,
      keepSourceFormatting,
      isOwn,
      ...(cut && { completedBy: (after, at) => linksToCut(cut, after, at) }),
    });
  }

  /** What still holds the copied shapes in this presentation. */
  #originOf({ docId, partPath, shapes = [] }: CopiedParts): Slide | undefined {
    const { deck } = this.#view.editor;
    if (docId !== this.#view.docId) return undefined;
    const origin = [...deck.slides, ...masterDeck(deck).slides].find(each => each.partPath === partPath);
    const isThere = shapes.every(({ id, elementTag }) =>
      origin?.shapes.some(shape => shape.id === id && shape.elementTag === elementTag),
    );
    return isThere ? origin : undefined;
  }

  /** Whether nobody has changed them since. */
  #isAsCopied({ shapes }: Slide): boolean {
    const now = new Map(shapes.map(shape => [shape.id, shape]));
    return this.#copied.length > 0 && this.#copied.every(shape => isSameValue(shape, now.get(shape.id)));
  }

  async #pasteShapes(file: Uint8Array, copied: CopiedParts, keepsLook: boolean): Promise<void> {
    const view = this.#view;
    const { slide } = view;
    const { shapes = [], cells } = copied;
    if (!slide) return;
    const origin = this.#originOf(copied);
    const beside = origin?.partPath === slide.partPath ? aside * ++this.#pasted : 0;
    const by = beside ? { x: beside, y: beside } : intoSlide(copied.stoodOn, view.deck.dimensions);
    const slot = beside || shapes.length > 1 ? undefined : pictureSlot(view);
    const clone = ({ id, place }: CopiedShape, source: CloneSource): DeckOperation => ({
      type: 'shape.clone',
      slideIndex: slide.index,
      sourceShapeId: String(id),
      source,
      ...(keepsLook && { keepsLook }),
      ...(slot && { placeholderShapeId: String(slot.id) }),
      ...(place
        ? { updates: { ...place, left: place.left + by.x, top: place.top + by.y } }
        : (by.x !== 0 || by.y !== 0) && { translation: by }),
    });
    const copiesFrom = (source: CloneSource) => [
      ...joinedCopies(slide.index, shapes, shape => clone(shape, source)),
      ...(cells ? shapes.map(({ id }) => cutToCells(slide.index, copyOf(id), cells)) : []),
    ];
    if (origin && (file.length === 0 || this.#isAsCopied(origin)))
      return this.#addShapes(tr('Paste'), copiesFrom({ partPath: origin.partPath }));
    // The slide comes along for a moment, so that its file stands in the edit only once.
    const end = view.editor.deck.slides.length;
    await this.#addShapes(tr('Paste'), [
      {
        type: 'deck.reuseSlides',
        slideIndex: 0,
        sourcePackage: toBase64(file),
        slideIndexes: [0],
        insertIndex: end,
        keepSourceFormatting: keepsLook,
        forShapes: true,
      },
      ...copiesFrom({ slideIndex: end }),
      { type: 'deck.deleteSlides', slideIndex: 0, deletedSlideIndexes: [end] },
    ]);
  }

  /** Objects of a worksheet; tells whether slides can hold them. */
  async #pasteObjects(packed: Uint8Array): Promise<boolean> {
    const { slide } = this.#view;
    if (!slide) return false;
    const { objectsOnSlide } = await import('#xlsx/edit/objects/exchange/objects-on-slide.ts');
    const made = objectsOnSlide(await fileOf(this.#view, [slide.index]), packed);
    if (!made) return false;
    const shapes = made.ids.map(id => ({ id }));
    await this.#pasteShapes(made.file, { kind: 'shapes', docId: '', shapes, count: 1 }, false);
    return true;
  }

  async #pastePieces(pieces: readonly Piece[], keepsLooks: boolean): Promise<void> {
    const view = this.#view;
    if (!view.slide) return;
    const { index: slideIndex } = view.slide;
    const slot = slotFor(view, ['OBJECT']);
    await this.#addShapes(tr('Paste'), [
      ...piecesOnSlide(pieces, groundFor(view, slideIndex, slot), keepsLooks),
      ...(slot ? [{ type: 'shape.delete', slideIndex, shapeId: String(slot.id) } as const] : []),
    ]);
  }

  async #addShapes(name: string, operations: readonly DeckOperation[]): Promise<void> {
    const view = this.#view;
    const known = new Map(view.slide?.shapes.map(({ id, elementTag }) => [id, elementTag]));
    await view.edit(operations, { name, select: nothing });
    // What fills an empty placeholder takes over its id.
    const made = view.slide?.shapes.filter(
      ({ id, elementTag, parentGroupId }) => parentGroupId === undefined && known.get(id) !== elementTag,
    );
    if (made?.length) view.select({ shapes: made.map(({ id }) => id) });
  }
}

const filmsOf = ({ clipboardData }: ClipboardEvent): readonly File[] =>
  [...(clipboardData?.files ?? [])].filter(isClip);
