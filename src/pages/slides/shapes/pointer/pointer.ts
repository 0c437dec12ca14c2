// The mouse on the slide in front: a press on text sets the caret, one on a shape selects and moves it, and one beside
// all shapes draws a box around those to be selected.

import type { SlideLink } from '#drawing/model/links.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { drag } from '#pages/shared/surface/drag.ts';
import { dragGuide, guideCursor } from '#pages/slides/grid/drag-guide.ts';
import { drawnFrame } from '#pages/slides/shapes/drawn-height.ts';
import { boxBetween, frameOf } from '#pages/slides/shapes/frames.ts';
import {
  innerShapes,
  nothing,
  type SlideSelection,
  toggled,
  topLevelShapes,
} from '#pages/slides/shapes/selection.ts';
import { diagramOf, outermost, shapeById } from '#pages/slides/shapes/shape-tree.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { dragText } from '#pages/slides/typing/dragged-text.ts';
import { wordAt } from '#pages/slides/typing/moves.ts';
import {
  caretAt,
  isBefore,
  isCaret,
  ordered,
  settled,
  type TextPlace,
  type TextRange,
} from '#pages/slides/typing/text-range.ts';
import { type CellPlace, holdsText, linesOf } from '#pages/slides/typing/text-target.ts';
import type { OpenText } from '#pages/slides/typing/text-typing.ts';
import { isVisibleFill } from '#painting/shapes/fill-paint.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { CellArea } from '#pptx/edit/tables/cell-area.ts';
import { boundsOf } from '#shapes/place/frames.ts';
import { type HitPlace, plainPlace } from '#text/places/text-places.ts';
import type { Box } from '#types/scene.ts';
import { type InsertIcon, markScale, placeInsertIcons } from '#viewer/placeholders/insert-icons.ts';
import { isEmptyPlaceholder, isPicturePlace } from '#viewer/placeholders/visible-shape.ts';
import { shapeAt } from '#viewer/stage/shape-at.ts';
import { distanceTo } from './hit.ts';
import { followLink, linkAt } from './links.ts';
import { dragTableLine, type TableLine, tableLineAt } from './table-lines.ts';
import { cellAt, textPlaceAt, withinTable } from './text-under-pointer.ts';

/** How near to a line or an edge a press counts, in pixels of the screen. */
const reach = 6;

const iconCommands: Partial<Record<InsertIcon, string>> = {
  picture: 'insert.picture',
  table: 'insert.table',
  chart: 'insert.chart',
  smartart: 'insert.smartArt',
  media: 'insert.video',
};

export class SlidePointer {
  readonly #view: SlideTools;
  /** The link under the pointer when it was pressed last. */
  link: SlideLink | undefined;
  readonly #scratch = new OffscreenCanvas(1, 1).getContext('2d') as unknown as PaintContext;

  constructor(view: SlideTools) {
    this.#view = view;
    const { element } = view.surface;
    let pointer: PointerEvent | undefined;
    element.addEventListener('pointerdown', event => void (pointer = event));
    // Only this event counts clicks; only the other one can be followed out of the window.
    element.addEventListener('mousedown', event => pointer && this.#press(event, pointer));
    element.addEventListener('pointermove', event => this.#hover(event));
  }

  #press(event: MouseEvent, pointer: PointerEvent): void {
    const view = this.#view;
    const { surface, slide } = view;
    const { element } = surface;
    // The scroll bar isn't the slide.
    const area = element.getBoundingClientRect();
    const isOnBar =
      event.clientX - area.left > element.clientWidth || event.clientY - area.top > element.clientHeight;
    if (!slide && event.button === 0) view.run('slide.new');
    if (isOnBar || !slide) return;
    event.preventDefault();
    view.input.finish();
    view.focusSlide();
    // Its card lies over the slide.
    if (view.commentEditor.selected()) view.commentEditor.close();
    const point = surface.pointAt(event);
    if ([view.drawing, view.pens, view.cropping].some(tool => tool.press(pointer, point))) return;
    const command = event.button === 0 && this.#iconAt(slide, point);
    if (command) {
      view.run(command);
      return;
    }
    const line = event.button === 0 ? this.#tableLineAt(point) : undefined;
    if (line) {
      dragTableLine(view, pointer, line);
      return;
    }
    const found = this.#shapeAt(slide, point);
    const adds = event.shiftKey || event.ctrlKey || event.metaKey;
    this.link = linkAt(view, slide, point);
    if (adds && !event.shiftKey && event.button === 0) this.#followClick(pointer);
    if (event.button !== 0) this.#pressOther(slide, found, point);
    else if (!found && dragGuide(view, pointer, point)) return;
    else if (!found) this.#selectWithin(pointer, point, adds);
    else if (event.shiftKey && view.typing.open?.shape === found) {
      this.#openText(event, pointer, point, found);
    } else if (adds)
      this.#addShape(event, pointer, this.#memberBeside(slide, found, point) ?? outermost(slide, found));
    else this.#pressShape(event, pointer, point, found);
  }

  /** Ctrl and a click follow a link; Ctrl and dragging copy the shape that has it. */
  #followClick(from: PointerEvent): void {
    const view = this.#view;
    const link = this.link;
    if (!link) return;
    const follow = ({ clientX, clientY }: PointerEvent) => {
      const isClick = Math.hypot(clientX - from.clientX, clientY - from.clientY) < 4;
      if (isClick) followLink(view, link);
    };
    addEventListener('pointerup', follow, { once: true });
  }

  /** What an icon of an empty placeholder, or of a diagram’s place for a picture, puts there; that is selected for it. */
  #iconAt(slide: Slide, point: Point): string | undefined {
    const shape = slide.shapes.findLast(
      each => (isEmptyPlaceholder(each) || isPicturePlace(each)) && distanceTo(frameOf(each), point) < 0,
    );
    if (!shape || shape.rotation || this.#view.readOnly || this.#isCovered(slide, shape, point))
      return undefined;
    // A text is meant between its letters, too, and close beside them.
    if (isAbove(slide, this.#framedAt(slide, point, reach), shape)) return undefined;
    const [x, y] = [point.x - shape.left, point.y - shape.top];
    const icons = placeInsertIcons(shape, shape.width, shape.height, markScale(this.#view.deck.dimensions));
    const found = icons.find(
      ({ box }) => x >= box.x && x <= box.x + box.width && y >= box.y && y <= box.y + box.height,
    );
    const isInner = isPicturePlace(shape);
    const command = found && (isInner ? 'shape.pictureFill' : iconCommands[found.kind]);
    if (command) this.#view.select({ shapes: [shape.id], ...(isInner && { isInner }) });
    return command;
  }

  /** From the frame that a person sees around the shape; negative inside it. */
  #distance(shape: SlideShape, point: Point): number {
    const { session, slide } = this.#view;
    return distanceTo(drawnFrame(session, slide!, shape), point);
  }

  /** The frame of a selected table is there to move it. */
  #tableLineAt(point: Point): TableLine | undefined {
    const line = tableLineAt(this.#view, point, 3 / this.#view.surface.scale);
    if (!line) return undefined;
    const isEdge = this.#distance(line.shape, point) > -3 / this.#view.surface.scale;
    return isEdge && this.#view.selection.shapes.includes(line.shape.id) ? undefined : line;
  }

  /**
   * What a person sees there; an open text and empty placeholders count with their whole box, and a selected shape with
   * the frame that it shows.
   */
  #shapeAt(slide: Slide, point: Point): SlideShape | undefined {
    const view = this.#view;
    const near = reach / view.surface.scale;
    const open = view.typing.open?.shape;
    const toOpen = open ? this.#distance(open, point) : Number.POSITIVE_INFINITY;
    if (open && toOpen <= near && !(toOpen < -near && this.#isCovered(slide, open, point))) return open;
    const inner = innerShapes(slide, view.selection).findLast(
      each => distanceTo(frameOf(each), point) <= near,
    );
    if (inner) return inner;
    const [framed, ...others] = view.selected;
    const hasFrame = framed && others.length === 0 && framed.elementTag !== 'p:cxnSp';
    if (hasFrame && Math.abs(this.#distance(framed, point)) <= near) return framed;
    const own = this.#drawnAt(slide, point);
    if (own && !isEmptyPlaceholder(own)) return diagramOf(slide, own) ?? own;
    // Icons and prompts show through the text that lies over them.
    return this.#framedAt(slide, point) ?? own;
  }

  /** What counts with its whole frame, whatever it shows there. */
  #framedAt(slide: Slide, point: Point, near = 0): SlideShape | undefined {
    const most = near / this.#view.surface.scale;
    const isWhole = (shape: SlideShape) => isEmptyPlaceholder(shape) || shape.tableData || shape.textContent;
    return slide.shapes.findLast(shape => isWhole(shape) && this.#distance(shape, point) <= most);
  }

  /** Whether another shape is painted over that one there. */
  #isCovered(slide: Slide, below: SlideShape, point: Point): boolean {
    return isAbove(slide, this.#drawnAt(slide, point, 0), below);
  }

  /** The shape that is painted there, also one of a diagram. */
  #drawnAt(slide: Slide, point: Point, near = reach): SlideShape | undefined {
    const { session, surface } = this.#view;
    const tolerance = near / surface.scale;
    const place = { x: point.x, y: point.y, tolerance };
    const ready = session.readyToEdit(slide);
    const found = ready instanceof Promise ? undefined : shapeAt(ready.drawn, place, this.#scratch);
    return found && shapeById(slide, found.id);
  }

  /** What a press there would write in: of a diagram that is one of its shapes. */
  #writtenAt(slide: Slide, found: SlideShape, point: Point): SlideShape {
    const own = found.diagram && this.#drawnAt(slide, point);
    return own && diagramOf(slide, own) === found ? own : found;
  }

  /** A context menu is about what lies under the pointer. */
  #pressOther(slide: Slide, found: SlideShape | undefined, point: Point): void {
    const view = this.#view;
    const { shapes, text, cells } = view.selection;
    const id = found && outermost(slide, found).id;
    const pointed = found && this.#writtenAt(slide, found, point);
    if (id === undefined) view.select(nothing);
    else if (id === found!.id && !(shapes.length > 1 && shapes.includes(id)) && isItemOf(found!, pointed!))
      view.select({ shapes: [pointed!.id], isInner: true });
    else if (!shapes.includes(found!.id) && !shapes.includes(id))
      view.select({ shapes: [this.#memberBeside(slide, found!, point)?.id ?? id] });
    if (pointed) this.#chooseItem(pointed);
    // Rows and columns are put in beside the cell that was pointed at, unless others were chosen before.
    const cell = found?.tableData && !text && !cells ? cellAt(view, slide, found, point) : undefined;
    const place = cell && textPlaceAt(view, slide, { shape: found!, cell }, point);
    if (place) view.select({ shapes: [found!.id], cell: cell!, text: caretAt(place) });
  }

  /** The member there, where others of the same group or diagram are selected without it. */
  #memberBeside(slide: Slide, found: SlideShape, point: Point): SlideShape | undefined {
    const { selection, selected } = this.#view;
    const [inner] = innerShapes(slide, selection);
    const diagram = inner && diagramOf(slide, inner);
    if (diagram && (diagramOf(slide, found) ?? found) === diagram) {
      const pointed = this.#writtenAt(slide, diagram, point);
      return isItemOf(diagram, pointed) ? pointed : undefined;
    }
    const group = outermost(slide, found);
    const isBeside = selected.some(each => each !== group && outermost(slide, each) === group);
    return isBeside && found !== group ? found : undefined;
  }

  /** The pointer may go on: with Shift in a straight line, with Ctrl it drags copies. Only a click takes a shape out. */
  #addShape(event: MouseEvent, pointer: PointerEvent, shape: SlideShape): void {
    const view = this.#view;
    const { id } = shape;
    const toggle = () => view.select({ ...toggled(view.selection, id), ...isInnerOf(view.slide!, shape) });
    const isIn = view.selection.shapes.includes(id);
    if (!isIn) toggle();
    const takeOut = toggle;
    view.moves.startMove(pointer, isIn && event.shiftKey ? takeOut : undefined);
  }

  #pressShape(event: MouseEvent, pointer: PointerEvent, point: Point, found: SlideShape): void {
    const view = this.#view;
    const slide = view.slide!;
    if (event.detail === 2 && found.ole) {
      view.select({ shapes: [found.id] });
      view.run('object.open');
      return;
    }
    const written = this.#writtenAt(slide, found, point);
    const isText = event.detail === 2 || this.#isOnText(slide, written, point);
    if (isText && this.#openText(event, pointer, point, written)) {
      this.#chooseItem(written);
      return;
    }
    const afterClick = this.#selectShape(slide, found, written, point);
    this.#chooseItem(written);
    view.moves.startMove(pointer, afterClick);
  }

  /** Commands for diagrams are about the item that was pressed. */
  #chooseItem({ smartArtPointId }: SlideShape): void {
    if (smartArtPointId !== undefined) this.#view.diagrams.choose(smartArtPointId);
  }

  /** A click on a member of the selected group or diagram selects the member itself; answers what does that. */
  #selectShape(slide: Slide, found: SlideShape, written: SlideShape, point: Point): (() => void) | undefined {
    const view = this.#view;
    const { id } = outermost(slide, found);
    const { shapes, text, cells } = view.selection;
    if (shapes.includes(found.id) && !text && !cells) {
      const isMember = shapes.length === 1 && written !== found && isItemOf(found, written);
      return isMember ? () => view.select({ shapes: [written.id], isInner: true }) : undefined;
    }
    // By its edge somebody takes hold of the shape in whose text the caret stands, also of one in a group or diagram.
    if (view.typing.open?.shape.id === found.id) {
      view.select({ shapes: [found.id], isInner: true });
      return undefined;
    }
    const beside = this.#memberBeside(slide, found, point);
    if (beside) view.select({ shapes: [beside.id], ...isInnerOf(slide, beside) });
    else if (!shapes.includes(id) || text || cells) view.select({ shapes: [id] });
    else if (shapes.length === 1 && id !== found.id) return () => view.select({ shapes: [found.id] });
    return undefined;
  }

  #isOnText(slide: Slide, shape: SlideShape, point: Point): boolean {
    const edge = reach / this.#view.surface.scale;
    const distance = this.#distance(shape, point);
    if (shape.tableData) return distance < -edge / 2;
    if (!holdsText({ shape })) return false;
    const isWritten = () => textPlaceAt(this.#view, slide, { shape }, point)?.isInside === true;
    const isOpen = this.#view.typing.open?.shape === shape;
    // Text that runs out of its frame is there to be written in as well, and doesn't move the shape.
    if (distance > edge && !isEmptyPlaceholder(shape) && (isOpen || isOpenPage(shape))) return isWritten();
    if (isOpen) return distance < -edge / 2;
    if (isEmptyPlaceholder(shape) || isOpenPage(shape)) return distance < -edge;
    // The text of a member of a group, or in a diagram, opens with the second press.
    const whole = diagramOf(slide, shape) ?? shape;
    const group = outermost(slide, shape);
    const { selected } = this.#view;
    if (group !== shape && !selected.includes(whole) && !selected.includes(group)) return false;
    if (whole !== shape && !shape.textContent) return distance < -edge;
    return isWritten();
  }

  /** Sets the caret, or selects a word or paragraph; dragging goes on selecting, in a table cell by cell. */
  #openText(event: MouseEvent, pointer: PointerEvent, point: Point, shape: SlideShape): boolean {
    const view = this.#view;
    const { slide, surface } = view;
    if (!slide) return false;
    const cell = cellAt(view, slide, shape, point);
    const target = { shape, cell };
    const place = holdsText(target) ? textPlaceAt(view, slide, target, point) : undefined;
    if (!place) return false;
    const lines = linesOf(target);
    const { open } = view.typing;
    const isSame =
      open?.shape === shape && open.cell?.row === cell?.row && open.cell?.column === cell?.column;
    const unitAt = (found: TextPlace): TextRange => {
      if (event.detail === 2 && isSame) return wordAt(lines, found);
      if (event.detail < 3) return caretAt(plainPlace(found));
      const { paragraph } = found;
      const end = lines[paragraph]!.text.length;
      return { anchor: { paragraph, offset: 0 }, focus: { paragraph, offset: end } };
    };
    if (isSame && event.detail === 1 && !event.shiftKey && this.#isSelected(open, place)) {
      dragText(view, pointer, open, () => {
        view.select({ ...view.selection, text: settled(lines, caretAt(place)) });
        view.equations.press(surface.fromSlide(point));
      });
      return true;
    }
    const first = event.shiftKey && isSame ? { anchor: open.range.anchor, focus: place } : unitAt(place);
    const selection = { shapes: [shape.id], ...(cell && { cell }) };
    if (event.detail === 2 && isSame && !event.shiftKey) {
      view.select({ ...selection, text: caretAt(place) });
      if (view.equations.press(surface.fromSlide(point))) {
        view.equations.editor.selectWord();
        return true;
      }
    }
    view.select({ ...selection, text: settled(lines, first) });
    const isPlain = event.detail === 1 && !event.shiftKey;
    if (isPlain && view.equations.press(surface.fromSlide(point))) {
      drag(surface.canvas, pointer, {
        move: moved => view.equations.editor.press(moved, true),
        end: () => {},
      });
      return true;
    }
    drag(surface.canvas, pointer, {
      move: moved => {
        const to = surface.toSlide(moved);
        // Beside the table the nearest of its cells counts.
        const other = cell && cellAt(view, slide, shape, withinTable(view, slide, shape, to));
        if (other && (other.row !== cell.row || other.column !== cell.column)) {
          view.select({ shapes: [shape.id], cells: areaBetween(cell, other) });
          return;
        }
        const next = textPlaceAt(view, slide, target, to);
        if (next) view.select({ ...selection, text: settled(lines, joined(first, unitAt(next))) });
      },
      end: () => view.painter.finish(),
    });
    return true;
  }

  /** Whether the place lies on selected text that can be taken elsewhere. */
  #isSelected({ range }: OpenText, place: HitPlace): boolean {
    const { start, end } = ordered(range);
    const isOutside = isCaret(range) || isBefore(place, start) || isBefore(end, place);
    return place.isInside && !isOutside && !this.#view.readOnly && !this.#view.painter.isOn;
  }

  /** Selects all shapes that lie wholly in the box which the pointer draws. */
  #selectWithin(pointer: PointerEvent, from: Point, adds: boolean): void {
    const view = this.#view;
    const { slide, surface } = view;
    const before = adds ? view.selection.shapes : [];
    if (!adds) view.select(nothing);
    drag(surface.canvas, pointer, {
      move: moved => {
        const box = boxBetween(from, surface.toSlide(moved));
        const inside = topLevelShapes(slide!).filter(shape =>
          isWithin(boundsOf(drawnFrame(view.session, slide!, shape)), box),
        );
        view.front.showBox(box);
        view.select({ shapes: [...new Set([...before, ...inside.map(shape => shape.id)])] });
      },
      end: () => view.front.showBox(undefined),
    });
  }

  #hover(event: PointerEvent): void {
    const view = this.#view;
    const { surface, slide } = view;
    if (!slide || event.buttons !== 0) return;
    view.drawing.hover(surface.pointAt(event));
    const isDrawing = view.drawing.isArmed || view.pens.inHand;
    const cursor = isDrawing ? 'crosshair' : this.#cursorAt(slide, surface.pointAt(event));
    if (surface.element.style.cursor !== cursor) surface.element.style.cursor = cursor;
  }

  #cursorAt(slide: Slide, point: Point): string {
    if (this.#view.painter.isOn) return 'copy';
    const line = this.#tableLineAt(point);
    if (line) return line.along === 'column' ? 'col-resize' : 'row-resize';
    const found = this.#shapeAt(slide, point);
    if (!found) return guideCursor(this.#view, point);
    return this.#isOnText(slide, this.#writtenAt(slide, found, point), point) ? 'text' : 'move';
  }
}

/** A shape of a diagram is selected with a frame of its own. */
const isInnerOf = (slide: Slide, shape: SlideShape): Pick<SlideSelection, 'isInner'> =>
  diagramOf(slide, shape) ? { isInner: true } : {};

/** Members of the same group lie on one level. */
const isAbove = (slide: Slide, found: SlideShape | undefined, below: SlideShape): boolean =>
  found !== undefined &&
  slide.shapes.indexOf(outermost(slide, found)) > slide.shapes.indexOf(outermost(slide, below));

/** Placeholders and text boxes that show nothing but their text are there to be written in, and moved by their edges. */
const isOpenPage = ({ isPlaceholder, shapeType, fill, parentGroupId }: SlideShape): boolean =>
  (isPlaceholder || shapeType === 'TEXT_BOX') && !isVisibleFill(fill) && parentGroupId === undefined;

const areaBetween = (one: CellPlace, other: CellPlace): CellArea => ({
  row: Math.min(one.row, other.row),
  column: Math.min(one.column, other.column),
  rows: Math.abs(one.row - other.row) + 1,
  columns: Math.abs(one.column - other.column) + 1,
});

const isWithin = (inner: Box, outer: Box): boolean =>
  inner.x >= outer.x &&
  inner.y >= outer.y &&
  inner.x + inner.width <= outer.x + outer.width &&
  inner.y + inner.height <= outer.y + outer.height;

/** From the unit where dragging began to the one under the pointer, whichever comes first. */
function joined(first: TextRange, last: TextRange): TextRange {
  return isBefore(last.anchor, first.anchor)
    ? { anchor: first.focus, focus: last.anchor }
    : { anchor: first.anchor, focus: last.focus };
}

/** Arrows between the items of a diagram aren't any. */
const isItemOf = ({ diagram }: SlideShape, { smartArtPointId }: SlideShape): boolean =>
  diagram?.items?.some(({ id }) => id === smartArtPointId) === true;
