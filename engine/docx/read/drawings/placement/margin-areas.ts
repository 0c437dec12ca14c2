// The areas of a page that drawings are aligned and sized by.
import type { PageSettings } from '#docx/model/section.ts';

export type Axis = 'horizontal' | 'vertical';

export interface MarginArea {
  /** From the page's left or top edge. */
  readonly start: number;
  readonly extent: number;
}

/** Whether a reference is the margin at the page's far side; nothing for references that are no margin. */
function isFarMargin(from: string, axis: Axis, evenPage: boolean): boolean | undefined {
  if (from === 'insideMargin') return evenPage;
  if (from === 'outsideMargin') return !evenPage;
  if (from === (axis === 'horizontal' ? 'leftMargin' : 'topMargin')) return false;
  return from === (axis === 'horizontal' ? 'rightMargin' : 'bottomMargin') ? true : undefined;
}

/** The margin that a reference names; nothing for other references. */
export function marginArea(
  from: string,
  axis: Axis,
  page: PageSettings,
  evenPage = false,
): MarginArea | undefined {
  const far = isFarMargin(from, axis, evenPage);
  if (far === undefined) return undefined;
  if (axis === 'horizontal') {
    return far ? { start: page.width - page.right, extent: page.right } : { start: 0, extent: page.left };
  }
  return far ? { start: page.height - page.bottom, extent: page.bottom } : { start: 0, extent: page.top };
}

/**
 * How far an aligned drawing stands from its reference's start; negative when it is larger than the reference.
 * Nothing for references without an extent of their own, such as a paragraph.
 */
export function alignedAnchorOffset(
  align: string,
  from: string,
  axis: Axis,
  size: number,
  page: PageSettings,
  columnCount = 1,
  evenPage = false,
): number | undefined {
  const extent = referenceExtent(from, axis, page, columnCount, evenPage);
  return extent === undefined ? undefined : (extent - size) * freeShare(align, axis, evenPage);
}

function referenceExtent(
  from: string,
  axis: Axis,
  page: PageSettings,
  columnCount: number,
  evenPage: boolean,
): number | undefined {
  const horizontal = axis === 'horizontal';
  if (from === 'page') return horizontal ? page.width : page.height;
  if (from === 'margin') return textExtent(axis, page);
  if (from === 'column' && horizontal && columnCount <= 1) return textExtent(axis, page);
  return marginArea(from, axis, page, evenPage)?.extent;
}

const textExtent = (axis: Axis, page: PageSettings) =>
  axis === 'horizontal' ? page.width - page.left - page.right : page.height - page.top - page.bottom;

function freeShare(align: string, axis: Axis, evenPage: boolean): number {
  if (align === 'center') return 0.5;
  if (align === 'right' || align === 'bottom') return 1;
  const far = axis === 'horizontal' && evenPage ? 'inside' : 'outside';
  return align === far ? 1 : 0;
}

/** The length that a size in percent counts from; inside and outside are taken as on an odd page. */
export function relativeSizeExtent(from: string, axis: Axis, page: PageSettings): number {
  const horizontal = axis === 'horizontal';
  switch (from) {
    case 'margin':
      return textExtent(axis, page);
    case 'insideMargin':
      return horizontal ? page.left : page.top;
    case 'outsideMargin':
      return horizontal ? page.right : page.bottom;
    case 'leftMargin':
      return horizontal ? page.left : page.height;
    case 'rightMargin':
      return horizontal ? page.right : page.height;
    case 'topMargin':
      return horizontal ? page.width : page.top;
    case 'bottomMargin':
      return horizontal ? page.width : page.bottom;
    default:
      return horizontal ? page.width : page.height;
  }
}
