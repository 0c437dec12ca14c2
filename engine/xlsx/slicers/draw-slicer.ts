// Slicers as they are drawn: a caption with a funnel, and a button for each item.
import type { Box, Primitive, SceneFont } from '#types/scene.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type Slicer, type SlicerItem, slicerItems } from './read-slicers.ts';

const [padding, gap, captionHeight] = [6, 2, 22];

export interface SlicerButton extends SlicerItem {
  readonly box: Box;
}

/** The buttons that have room in the frame. */
export function slicerButtons(book: Workbook, slicer: Slicer, frame: Box): readonly SlicerButton[] {
  const { columns, rowHeight, showsCaption } = slicer;
  const top = frame.y + padding + (showsCaption ? captionHeight : 0);
  const width = (frame.width - 2 * padding - (columns - 1) * gap) / columns;
  return slicerItems(book, slicer)
    .map((item, at) => {
      const [line, place] = [Math.floor(at / columns), at % columns];
      const box = {
        x: frame.x + padding + place * (width + gap),
        y: top + line * (rowHeight + gap),
        width,
        height: rowHeight,
      };
      return { ...item, box };
    })
    .filter(({ box }) => box.y + box.height <= frame.y + frame.height);
}

/** Where a click lets all items count again. */
export const funnelBox = ({ x, y, width }: Box): Box => ({
  x: x + width - padding - captionHeight,
  y: y + padding / 2,
  width: captionHeight,
  height: captionHeight,
});

export function drawSlicer(book: Workbook, slicer: Slicer, frame: Box): readonly Primitive[] {
  const accent = book.theme.colors[4] ?? '#4472C4';
  const font: SceneFont = { family: book.normalFont.family, size: 11, color: '#000000' };
  const written = (text: string, { x, y, width, height }: Box, look: Partial<SceneFont>): Primitive => ({
    kind: 'text',
    x: x + 5,
    y: y + height / 2 + 4,
    text,
    font: { ...font, ...look },
    clip: { x, y, width, height },
  });
  const buttons = slicerButtons(book, slicer, frame);
  const isFiltered = slicerItems(book, slicer).some(({ isChosen }) => !isChosen);
  const funnel = funnelBox(frame);
  const caption = {
    ...frame,
    x: frame.x + 2,
    height: captionHeight + padding,
    width: frame.width - captionHeight,
  };
  return [
    { kind: 'rect', ...frame, fill: '#FFFFFF', stroke: '#BFBFBF', strokeWidth: 0.75 },
    ...(slicer.showsCaption ? [written(slicer.caption, caption, { bold: true })] : []),
    ...(slicer.showsCaption ? [written('⊽', funnel, { color: isFiltered ? '#C00000' : '#BFBFBF' })] : []),
    ...buttons.flatMap(({ box, label, isChosen }): readonly Primitive[] => [
      { kind: 'rect', ...box, fill: isChosen ? accent : '#FFFFFF', stroke: '#BFBFBF', strokeWidth: 0.5 },
      written(label, box, { color: isChosen ? '#FFFFFF' : '#595959' }),
    ]),
  ];
}
