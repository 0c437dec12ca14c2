// Where a framed paragraph stands on its page.
import type { TextFrame } from '#docx/model/paragraph.ts';
import type { PageSettings } from '#docx/model/section.ts';
import type { Box } from '#types/scene.ts';

/**
 * Works out the box of a framed paragraph, each axis by itself. The anchor first picks a span with
 * a start and an end; a named alignment then sets the box within it, and without one the frame's
 * own offset is added to the start. The size is passed through unchanged.
 */
type Anchors = Pick<TextFrame, 'hAnchor' | 'vAnchor' | 'x' | 'y' | 'xAlign' | 'yAlign'>;

/**
 * The frame's box in page coordinates, in points. `anchorY` is the top of the paragraph after the frame; `evenPage`
 * says that the page is a left-hand one.
 */
export function textFrameBox(
  frame: Anchors,
  size: { readonly width: number; readonly height: number },
  page: Pick<PageSettings, 'width' | 'height' | 'top' | 'right' | 'bottom' | 'left'>,
  column: { readonly left: number; readonly width: number },
  anchorY: number,
  evenPage = false,
): Box {
  return {
    x: frameX(frame, size.width, page, column, evenPage),
    y: frameY(frame, size.height, page, anchorY),
    width: size.width,
    height: size.height,
  };
}

function frameX(
  frame: Anchors,
  width: number,
  page: Pick<PageSettings, 'width' | 'right' | 'left'>,
  column: { readonly left: number; readonly width: number },
  evenPage: boolean,
): number {
  let start = column.left;
  let extent = column.width;
  if (frame.hAnchor === 'page') [start, extent] = [0, page.width];
  if (frame.hAnchor === 'margin') [start, extent] = [page.left, page.width - page.left - page.right];
  if (!frame.xAlign) return start + frame.x;
  if (frame.xAlign === 'center') return start + (extent - width) / 2;
  // `outside` is the right edge on an odd page and the left one on an even page. With a start of
  // 72, an extent of 468 and a width of 100, `inside` on an even page gives 440.
  const far = evenPage ? 'inside' : 'outside';
  return frame.xAlign === 'right' || frame.xAlign === far ? start + extent - width : start;
}

function frameY(
  frame: Anchors,
  height: number,
  page: Pick<PageSettings, 'height' | 'top' | 'bottom'>,
  anchorY: number,
): number {
  // Measured from the text, so a `yAlign` beside this anchor has no effect.
  if (frame.vAnchor === 'text' || frame.yAlign === 'inline') return anchorY + frame.y;
  const start = frame.vAnchor === 'page' ? 0 : page.top;
  const end = frame.vAnchor === 'page' ? page.height : page.height - page.bottom;
  if (!frame.yAlign) return start + frame.y;
  // From 72 to 720 with a height of 92 gives 350.
  if (frame.yAlign === 'center') return (start + end - height) / 2;
  return frame.yAlign === 'bottom' || frame.yAlign === 'outside' ? end - height : start;
}
