// Text that runs from the top of the page to its foot: it is laid out on paper that lies on its side, and turned with it.
import type { PlacedFrame, PlacedItem } from '#docx/layout/page.ts';
import type { WordSection } from '#docx/model/section.ts';
import type { PageBox } from './page-box.ts';

export const isVertical = ({ textDirection }: WordSection): boolean => /^tbRl/.test(textDirection ?? '');

/** The page's text area as the lines see it: the first one stands at the right edge. */
export function sidewaysBox({ page, top, bottom }: PageBox): PageBox {
  const { width, height, left, right } = page;
  return {
    page: {
      ...page,
      width: height,
      height: width,
      left: top,
      right: height - bottom,
      top: right,
      bottom: left,
    },
    top: right,
    bottom: width - left,
  };
}

/** What was laid out on the paper that lies on its side, as the upright page shows it. */
export const uprightItems = ({ page }: PageBox, items: readonly PlacedItem[]): readonly PlacedFrame[] => [
  {
    kind: 'frame',
    x: page.width,
    y: 0,
    width: page.height,
    height: page.width,
    turn: 90,
    upright: true,
    items,
  },
];
