// What the clipboard gets of slides, shapes, cells and text: each for presentations, and as other programs take it.

import { resolveColorText } from '#drawing/colors/color-text.ts';
import type { SlideTextLine } from '#drawing/model/text.ts';
import type { ChartEditor } from '#pages/charts/chart-editor.ts';
import { packChart } from '#pages/charts/data/copied-chart.ts';
import type { ClipboardContent } from '#pages/shared/clipboard/clipboard.ts';
import { copiedShape, packCopied } from '#pages/shared/objects/copied-shapes.ts';
import { commonFrame } from '#pages/slides/shapes/frames.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { cutLines } from '#pages/slides/typing/edit-lines.ts';
import { isCaret, selectedText } from '#pages/slides/typing/text-range.ts';
import type { OpenText } from '#pages/slides/typing/text-typing.ts';
import { copiedWorkbook } from '#pages/slides/worksheets/held-worksheets.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { surroundingsOf } from '#viewer/stage/slide-layers.ts';
import { copiedCells, wholeTable } from './copied-cells.ts';
import { htmlOfLines } from './html-text.ts';
import { selectionPicture } from './selection-picture.ts';
import { withPictures, withSourceLooks } from './stated-look.ts';

interface CopiedFrom extends SlideEditor {
  readonly charts: ChartEditor;
}

/** Slides as a small presentation of their own, with a picture for other programs. */
export async function slidesContent(view: CopiedFrom): Promise<ClipboardContent | undefined> {
  // Masters and layouts are copied by their own commands.
  if (view.showsMasters) return undefined;
  const slides = view.slideSelection;
  const copied = { kind: 'slides', docId: view.docId, count: slides.length } as const;
  const [picture, file] = await Promise.all([pictureOf(view), fileOf(view, slides)]);
  return { own: { slides: packCopied(copied, file) }, ...picture };
}

/** The selected part of a text; nothing for a caret. */
export const openTextContent = async (
  view: CopiedFrom,
  slide: Slide,
  { lines, range }: OpenText,
): Promise<ClipboardContent | undefined> =>
  isCaret(range) ? undefined : textContentOf(view, slide, cutLines(lines, range), selectedText(lines, range));

export async function textContentOf(
  { deck, session }: SlideEditor,
  slide: Slide,
  lines: readonly SlideTextLine[],
  text: string,
): Promise<ClipboardContent> {
  const { colors } = surroundingsOf(deck, slide).theme;
  const looks = await withPictures(withSourceLooks(lines, colors), key => session.pictureData(key));
  return {
    text,
    html: htmlOfLines(lines, color => resolveColorText(color, colors)),
    own: { 'slide-text': new TextEncoder().encode(JSON.stringify(looks)) },
  };
}

/** The selected shapes, or cells of one, with the slide that they come from. */
export async function shapesContent(view: CopiedFrom, slide: Slide): Promise<ClipboardContent> {
  const { docId, selected, selection } = view;
  const { cells } = selection;
  const frame = commonFrame(selected);
  const copied = {
    kind: 'shapes',
    docId,
    partPath: slide.partPath,
    shapes: selected.map(copiedShape),
    ...(frame && { stoodOn: { frame, slide: view.deck.dimensions } }),
    ...(cells && { cells }),
    count: 1,
  } as const;
  // Other presentations take shapes from a slide; those of masters reach them as a picture.
  const carrier = () => (view.showsMasters ? new Uint8Array() : fileOf(view, [slide.index]));
  const [table] = selected;
  const area = cells ?? (selected.length === 1 && wholeTable(table!));
  if (area && table) {
    const [content, file, picture] = await Promise.all([
      copiedCells(view, table, area),
      carrier(),
      cells ? undefined : pictureOf(view),
    ]);
    return { ...content, ...picture, own: { ...content.own, slides: packCopied(copied, file) } };
  }
  const texts = selected.map(shape => shape.textContent).filter(Boolean);
  const [picture, chart, file] = await Promise.all([pictureOf(view), view.charts.host.carry?.(), carrier()]);
  const worksheet = table && selected.length === 1 ? copiedWorkbook(file, table) : undefined;
  return {
    ...(texts.length > 0 && { text: texts.join('\n') }),
    own: {
      slides: packCopied(copied, file),
      ...(chart && { chart: packChart(chart) }),
      ...(worksheet && { worksheet }),
    },
    ...picture,
  };
}

/** Some slides as a presentation of their own. */
export async function fileOf(
  { editor, session }: SlideEditor,
  slides: readonly number[],
): Promise<Uint8Array> {
  const file = await session.copySlides(await editor.applied(), slides);
  if (!file) throw new UserFacingError(tr('This couldn’t be copied. Try again.'));
  return file;
}

/** What is selected as other programs take it. */
async function pictureOf(view: CopiedFrom): Promise<Pick<ClipboardContent, 'picture' | 'pictureSize'>> {
  const picture = await selectionPicture(view);
  if (!picture) return {};
  return {
    picture: await picture.canvas.convertToBlob({ type: 'image/png' }),
    pictureSize: picture.size,
  };
}
