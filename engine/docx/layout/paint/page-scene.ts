// A laid-out page as a scene, for every painter.
import type { LaidPage, PlacedFrame, PlacedItem, PlacedLine } from '#docx/layout/page.ts';
import { paintRow } from '#docx/layout/tables/paint-row.ts';
import type { WordMeasurer } from '#docx/layout/text/word-measurer.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { intersectBox, mapPoint, transformAffine } from '#painting/scene/affine.ts';
import { translateWithClip } from '#painting/scene/move-primitive.ts';
import type { ShapeFrame } from '#painting/scene/shape-frame.ts';
import { onFace } from '#painting/space/solid.ts';
import type { ParagraphAnchor, Primitive, Scene, Transform } from '#types/scene.ts';
import { paintBarTabs, paintLineFrame } from './paint-frame.ts';
import { paintHighlights, paintText } from './paint-line.ts';
import { withUprightLetters } from './upright-letters.ts';

/**
 * The page as the document shows it, with its background and what the reader had to say. Printed pages have a `grid`
 * for the rules of their spaced tables. `edited` is the address of the story that somebody writes in: it shows straight.
 */
export function pageScene(
  page: LaidPage,
  measure: WordMeasurer,
  { pageColor: background, diagnostics }: Pick<WordDocumentModel, 'pageColor' | 'diagnostics'>,
  grid?: number,
  edited?: string,
): Scene {
  const painter = new ItemPainter(measure, grid, edited);
  const { width, height } = page;
  // The background goes in first, since later primitives are painted over earlier ones.
  if (background) painter.primitives.push({ kind: 'rect', x: 0, y: 0, width, height, fill: background });
  painter.paint(page.items, 0, 0);
  const { primitives, anchors } = painter;
  return { width, height, units: 'pt', primitives, diagnostics, paragraphAnchors: anchors };
}

/**
 * Turns placed items into one flat list of primitives in painting order, and notes where
 * paragraphs stand. Frames call back into it: an unturned one paints into the same lists, a turned
 * one gets a painter of its own whose results are then moved over.
 */
class ItemPainter {
  readonly primitives: Primitive[] = [];
  readonly anchors: ParagraphAnchor[] = [];
  readonly #measure: WordMeasurer;
  readonly #grid: number | undefined;
  readonly #edited: string | undefined;

  constructor(measure: WordMeasurer, grid?: number, edited?: string) {
    this.#edited = edited;
    this.#measure = measure;
    this.#grid = grid;
  }

  /**
   * Items have places relative to their container, whose origin on the page is x, y.
   */
  paint(items: readonly PlacedItem[], x: number, y: number): void {
    /** The lines of a table, which the shading of its text never covers. */
    let lines: Primitive[] = [];
    const endTable = () => {
      this.primitives.push(...lines);
      lines = [];
    };
    for (let at = 0; at < items.length; ) {
      const item = items[at]!;
      // Rows and the frames of cells belong to the table that is still open. Anything else closes
      // it first, so that its held lines come before what follows in the list.
      if (item.kind !== 'row' && !(item.kind === 'frame' && item.story === 'cell')) endTable();
      if (item.kind === 'line') {
        // Lines in a row are painted together, because the backgrounds of all of them must precede
        // the letters of any. An end of -1 means that no other kind follows, and the run goes to
        // the end of the items.
        const end = items.findIndex((other, index) => index > at && other.kind !== 'line');
        const text = items.slice(at, end < 0 ? undefined : end) as readonly PlacedLine[];
        this.#paintLines(text, x, y);
        at += text.length;
        continue;
      }
      if (item.kind === 'frame') this.#paintFrame(item, x + item.x, y + item.y);
      else if (item.kind === 'row') {
        const painted = paintRow(item, x + item.x, y + item.y, this.#grid);
        // Fills are painted at once, while rules wait in the list until the table ends; the
        // shading of a later cell would otherwise cover them.
        this.primitives.push(...painted.filter(each => each.kind !== 'line'));
        lines.push(...painted.filter(each => each.kind === 'line'));
      } else this.#put(item.primitives, x + item.x, y + item.y);
      at++;
    }
    endTable();
  }

  #put(primitives: readonly Primitive[], x: number, y: number): void {
    for (const primitive of primitives) this.primitives.push(translateWithClip(primitive, x, y));
  }

  /** What lies behind a line never covers the letters of the one above. */
  #paintLines(lines: readonly PlacedLine[], x: number, y: number): void {
    for (const line of lines) {
      this.primitives.push(...paintLineFrame(line, x + line.x, y + line.y));
      this.primitives.push(...paintBarTabs(line, x + line.x, y + line.y));
      this.primitives.push(...paintHighlights(line, x + line.x, y + line.y));
    }
    for (const line of lines) {
      this.primitives.push(...paintText(line, x + line.x, y + line.y, this.#measure));
      this.#anchor(line, x + line.x, y + line.y);
    }
  }

  #anchor({ paragraph, line }: PlacedLine, x: number, y: number): void {
    const { source } = paragraph;
    const last = this.anchors.at(-1);
    // Only the latest anchor can grow: lines of one paragraph at 100 and 114, each 14 high, give
    // one anchor of height 28. Where the paragraph goes on higher up, as in a next column, it gets
    // a second anchor.
    const isSame = last?.source === source && y >= last.y;
    if (isSame) this.anchors[this.anchors.length - 1] = { ...last, height: y + line.height - last.y };
    else this.anchors.push({ source, x: x + line.x, y, height: line.height });
  }

  #paintFrame(frame: PlacedFrame, x: number, y: number): void {
    const { turn, upright, clips, width, height, drawing, bent } = frame;
    // Bent text comes as finished primitives that replace the items, except while its own story is
    // being edited.
    const items: readonly PlacedItem[] =
      bent && !(this.#edited && holdsStory(frame, this.#edited))
        ? [{ kind: 'paint', x: 0, y: 0, primitives: bent }]
        : frame.items;
    // Everything from this index on belongs to the frame; the steps in space and the clipping
    // below rely on nothing else being added meanwhile.
    const start = this.primitives.length;
    if (!turn) this.paint(clips ? itemsAbove(items, height) : items, x, y);
    else {
      // A turned frame is painted around 0, 0 first, and each primitive then gets the turn and the
      // frame's place together.
      const inside = new ItemPainter(this.#measure, undefined, this.#edited);
      inside.paint(items, 0, 0);
      const shown = upright
        ? inside.primitives.flatMap(each => withUprightLetters(each, this.#measure))
        : inside.primitives;
      for (const primitive of shown) this.primitives.push(turned(primitive, { x, y, rotation: turn }));
      // Anchors have no rotation, so those inside a turned frame all point to the frame's origin
      // and keep just their height.
      for (const anchor of inside.anchors) this.anchors.push({ ...anchor, x, y });
    }
    const space = drawing?.paint?.effects?.space;
    const isFlat = drawing !== undefined && 'isFlat' in drawing;
    if (space && !isFlat) {
      // The frame's primitives are taken out again and put back as they look in space. This comes
      // before the clipping, so the clip box is applied to the final shapes.
      const flat = this.primitives.splice(start);
      this.primitives.push(...onFace(flat, boxFrame(frame, x, y), space));
    }
    if (!clips) return;
    for (let at = start; at < this.primitives.length; at++) {
      const primitive = this.primitives[at]!;
      // Intersecting keeps the clip that an inner frame has already set, so nested boxes can only
      // narrow what shows.
      this.primitives[at] = { ...primitive, clip: intersectBox(primitive.clip, { x, y, width, height }) };
    }
  }
}

/** Whether it is the text box with a story. */
export const holdsStory = ({ drawing }: PlacedFrame, story: string): boolean =>
  drawing !== undefined &&
  'paragraphs' in drawing &&
  drawing.paragraphs[0]?.source.address.startsWith(`${story}/`) === true;

/** Without the lines that begin below a height: a box may hold a long text, and show little of it. */
function itemsAbove(items: readonly PlacedItem[], height: number): readonly PlacedItem[] {
  return items.flatMap((item): readonly PlacedItem[] => {
    // In a box 100 high a line at 95 stays, though it may reach over the edge, and one at 120
    // goes. Clipping cuts off the rest.
    if (item.kind === 'line') return item.y < height ? [item] : [];
    if (item.kind !== 'frame' || item.turn) return [item];
    // The height is counted from the inner frame's own top: one at 30 in a box of 100 keeps lines
    // that begin above 70.
    return [{ ...item, items: itemsAbove(item.items, height - item.y) }];
  });
}

/** Where a text box stands upright, before it is turned about its middle. */
function boxFrame({ width, height, turn = 0 }: PlacedFrame, x: number, y: number): ShapeFrame {
  // A box of 100 by 40 at 200, 50 with a turn of 90 has its middle at 180, 100, so its upright
  // place is 130, 80. Without a turn this gives back x and y.
  const [middle, down] = mapPoint(transformAffine({ x, y, rotation: turn }), width / 2, height / 2);
  return { x: middle - width / 2, y: down - height / 2, width, height, rotation: turn };
}

/** The primitive in a plane that is turned about its origin. */
function turned(primitive: Primitive, plane: Transform): Primitive {
  const own = primitive.transform;
  if (!own) return { ...primitive, transform: plane };
  // A primitive with its own transform has its origin carried through the plane, and the angles
  // add up: 15 in a plane turned by 90 becomes 105. Its skew and scale stay as they are.
  const [x, y] = mapPoint(transformAffine(plane), own.x, own.y);
  return { ...primitive, transform: { ...own, x, y, rotation: own.rotation + plane.rotation } };
}
