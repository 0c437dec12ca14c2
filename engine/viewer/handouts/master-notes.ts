// Printed notes as their master has them: its frames, letters and colors, with the picture of the slide where it stands.
import type { SlideTextLine } from '#drawing/model/text.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide, SlideLayout, SlideMaster } from '#pptx/deck-model/slide.ts';
import type { Box, Primitive, Scene } from '#types/scene.ts';
import type { DrawnSlide } from '#viewer/stage/slide-stage.ts';
import type { PlacedText } from '#viewer/text/placed-text.ts';
import { emptyPage, type Paper } from './handout-pages.ts';
import type { NotesPage } from './notes-page.ts';
import { usualFields } from './page-corners.ts';
import { fittedBox, sceneWithin } from './place-scene.ts';

/** Draws slides of any deck. */
export interface NotesStage {
  draw(deck: DeckModel, slide: Slide): DrawnSlide;
  text(deck: DeckModel, slide: Slide, shape: SlideShape): PlacedText;
}

const corners = ['HEADER', 'DATE', 'FOOTER', 'SLIDE_NUMBER'];
const cornerNames: Readonly<Record<string, string>> = {
  hdr: 'HEADER',
  dt: 'DATE',
  ftr: 'FOOTER',
  sldNum: 'SLIDE_NUMBER',
};

/** At least one page for the slide; nothing where no master says how its notes are printed. */
export function notesPagesOfMaster(
  deck: DeckModel,
  slide: Slide,
  paper: Paper,
  stage: NotesStage,
): readonly NotesPage[] | undefined {
  const { notesMaster, notesSize } = deck;
  if (!notesMaster || !notesSize) return undefined;
  const shapes = slide.notes?.shapes ?? unwrittenPage(deck, notesMaster);
  const notes = deckOfNotes(deck, notesMaster, notesSize);
  return pagesOf(notes, notesSlide(slide, notesMaster, shapes), stage).map(page => picture => {
    const scene = stackedScene(stage.draw(notes, page), page, picture);
    return emptyPage(paper, sceneWithin(scene, fittedBox(scene, { x: 0, y: 0, ...paper })));
  });
}

/** A slide without notes has no page of its own yet; it would get what all have. */
function unwrittenPage(
  { handoutFields = usualFields }: DeckModel,
  master: SlideMaster,
): readonly SlideShape[] {
  const shown = new Map(handoutFields.map(field => [cornerNames[field.type], field]));
  return master.shapes.filter(
    ({ placeholderType = '' }) => placeholderType === 'SLIDE_IMAGE' || shown.has(placeholderType),
  );
}

const layoutId = 1;

/** The notes page as a slide: the master's own shapes lie beneath it. */
function deckOfNotes(deck: DeckModel, master: SlideMaster, dimensions: DeckModel['dimensions']): DeckModel {
  const beneath = master.shapes.filter(shape => !shape.isPlaceholder);
  const layout: SlideLayout = {
    ...{ id: layoutId, partPath: master.id, masterId: master.id, layoutName: '', masterName: master.name },
    ...{ shapes: beneath, ownShapes: master.shapes, masterPlaceholderShapes: [] },
    ...{
      colorMapInheritedFromMaster: true,
      hideBackgroundGraphics: false,
      backgroundInheritedFromMaster: true,
    },
  };
  return { ...deck, dimensions, masters: [master], layouts: [layout], theme: master.theme ?? deck.theme };
}

const notesSlide = (slide: Slide, master: SlideMaster, shapes: readonly SlideShape[]): Slide => ({
  index: slide.index,
  partPath: slide.notes?.partPath ?? master.id,
  layoutId,
  hidden: false,
  shapes,
  ...(master.backgroundFill && { backgroundFill: master.backgroundFill }),
});

/** What has no room in its frame goes on on further pages, which have the paper's height for it. */
function pagesOf(deck: DeckModel, slide: Slide, stage: NotesStage): readonly Slide[] {
  const body = slide.shapes.find(({ placeholderType }) => placeholderType === 'BODY');
  const parts = body ? partsOf(body, deck, slide, stage) : [];
  if (parts.length < 2) return [slide];
  return parts.map((part, at) => {
    const onAll = slide.shapes.filter(
      shape => shape === body || at === 0 || corners.includes(shape.placeholderType ?? ''),
    );
    return { ...slide, shapes: onAll.map(shape => (shape === body ? part : shape)) };
  });
}

/** The text frame as it is, and those in which the rest of its text goes on. */
function partsOf(body: SlideShape, deck: DeckModel, slide: Slide, stage: NotesStage): readonly SlideShape[] {
  const margin = Math.min(body.left, body.top);
  const whole = { ...body, top: margin, height: body.top + body.height - margin };
  const parts: SlideShape[] = [];
  for (let rest: SlideShape | undefined = body; rest; ) {
    const [part, others] = filled(rest, stage.text(deck, slide, rest));
    parts.push(part);
    rest = others && withLines(whole, others);
  }
  return parts;
}

/** The shape with as many lines as it has room for, and those that it has none for. */
function filled(shape: SlideShape, { layout }: PlacedText): readonly [SlideShape, Lines | undefined] {
  const { lines, height } = layout;
  const next = lines.findIndex(({ y, line }, at) => at > 0 && y + line.height > height + 0.5);
  if (next < 0) return [shape, undefined];
  const { paragraph, line } = lines[next]!;
  const [before, behind] = cutLines(shape.textLines ?? [], paragraph, line.start);
  return [withLines(shape, before), behind];
}

const withLines = (
  { autoSize: _, ...shape }: SlideShape,
  textLines: readonly SlideTextLine[],
): SlideShape => ({
  ...shape,
  verticalAlign: 'top',
  textLines,
  textContent: textLines.map(({ text }) => text).join('\n'),
});

type Lines = readonly SlideTextLine[];

/** The text before and behind a place in it. A paragraph that goes on has no bullet there. */
function cutLines(lines: Lines, paragraph: number, offset: number): readonly [before: Lines, behind: Lines] {
  const line = lines[paragraph]!;
  if (offset === 0) return [lines.slice(0, paragraph), lines.slice(paragraph)];
  const { bulletChar: _, bulletNumberingFormat: __, bulletNumberText: ___, ...plain } = line;
  const behind = { ...plain, ...stretch(line, offset, line.text.length), indentPt: 0, spaceBeforePt: 0 };
  return [
    [...lines.slice(0, paragraph), { ...line, ...stretch(line, 0, offset) }],
    [behind, ...lines.slice(paragraph + 1)],
  ];
}

function stretch({ text, runs }: SlideTextLine, from: number, to: number) {
  let start = 0;
  const own = runs.flatMap(run => {
    const [begin, end] = [Math.max(from - start, 0), Math.min(to - start, run.text.length)];
    start += run.text.length;
    return begin < end ? [{ ...run, text: run.text.slice(begin, end) }] : [];
  });
  return { text: text.slice(from, to), runs: own };
}

/** Shapes lie over and under the picture of the slide as they do on the page. The line around it is the placeholder's. */
function stackedScene(drawn: DrawnSlide, { shapes }: Slide, picture: Scene): Scene {
  const { width, height, background } = drawn;
  const image = shapes.find(({ placeholderType }) => placeholderType === 'SLIDE_IMAGE');
  const above = new Set(image && shapes.slice(shapes.indexOf(image)));
  const [over, under] = [true, false].map(isOver =>
    drawn.shapes.filter(({ shape }) => above.has(shape) === isOver).flatMap(({ primitives }) => primitives),
  ) as [Primitive[], Primitive[]];
  const placed = image ? sceneWithin(picture, fittedBox(picture, boxOf(image))) : [];
  const primitives = [...background, ...under, ...placed, ...over];
  return { width, height, units: 'pt', primitives, diagnostics: [] };
}

const boxOf = ({ left, top, width, height }: SlideShape): Box => ({
  x: left,
  y: top,
  width,
  height,
});
