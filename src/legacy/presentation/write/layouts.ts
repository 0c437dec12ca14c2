// The arrangements of old slides as layouts: each master gets those that slides had.
import type { ArtRect } from '#legacy/art/shape.ts';
import type { PptMaster, PptSize, PptSlide } from '#legacy/presentation/read/deck.ts';
import type { PlaceholderType } from '#legacy/presentation/read/shapes.ts';
import { attributeText } from '#legacy/shared/markup.ts';
import { tr } from '#types/tr.ts';
import type { PagePart } from './page-part.ts';
import { textKind } from './text-styles.ts';

/**
 * Without a rect, the placeholder is written without a frame and takes the place of the master's.
 */
interface LayoutPlaceholder {
  readonly type?: 'title' | 'ctrTitle' | 'subTitle';
  readonly name: string;
  readonly idx?: number;
  readonly rect?: ArtRect;
  /** The kind of its text, where that has a style of its own. */
  readonly kind?: number;
}

export interface Layout {
  readonly name: string;
  readonly type: string;
  readonly placeholders: readonly LayoutPlaceholder[];
}

const content = (idx: number, more: Partial<LayoutPlaceholder> = {}): LayoutPlaceholder => ({
  name: tr('Content Placeholder'),
  idx,
  ...more,
});

/** The places of the layouts in the list. */
export const layoutIndex = { title: 0, content: 1, twoContents: 2, titleOnly: 3, blank: 4 } as const;

/** The kinds of text that placeholders of a layout have a style of their own for. */
export function kindsOfLayout(index: number): readonly number[] {
  if (index === layoutIndex.title) return [textKind.centeredTitle, textKind.centeredBody];
  return index === layoutIndex.twoContents ? [textKind.halfBody] : [];
}

/**
 * Builds the five layouts from the places of the master's title and body. Their order has to match
 * layoutIndex and roomOfLayouts, which know them by number only.
 */
export function layoutsOf({ shapes }: PptMaster, { cx, cy }: PptSize): readonly Layout[] {
  // Turns shares of the page into lengths: 0.05 of a width of 1000 is 50.
  const share = (left: number, top: number, right: number, bottom: number): ArtRect => ({
    left: left * cx,
    top: top * cy,
    right: right * cx,
    bottom: bottom * cy,
  });
  const placeOf = (type: PlaceholderType) => shapes.find(({ placeholder }) => placeholder === type)?.rect;
  // What the master lacks has no place to take over.
  const [masterTitle, masterBody] = [placeOf('title'), placeOf('body')];
  const title: LayoutPlaceholder = {
    type: 'title',
    name: tr('Title'),
    ...(!masterTitle && { rect: share(0.05, 0.04, 0.95, 0.21) }),
  };
  // The body starts where the master's title ends, as a share of the height, but within 0.23 and
  // 0.7, so that it keeps some room above its end at 0.9. A title ending at half the height gives
  // 0.5, and a missing one 0.23.
  const belowTitle = Math.min(Math.max(0.23, (masterTitle?.bottom ?? 0) / cy), 0.7);
  const body = masterBody ?? share(0.05, belowTitle, 0.95, 0.9);
  const middle = (body.left + body.right) / 2;
  // Taken off on both sides of the middle, so a fortieth of the width stays free. A body from 0 to
  // 8000 is split into 0 to 3900 and 4100 to 8000.
  const gap = (body.right - body.left) / 80;
  const half = { kind: textKind.halfBody };
  return [
    {
      name: tr('Title Slide'),
      type: 'title',
      placeholders: [
        {
          type: 'ctrTitle',
          name: tr('Title'),
          rect: share(0.075, 0.31, 0.925, 0.525),
          kind: textKind.centeredTitle,
        },
        {
          type: 'subTitle',
          name: tr('Subtitle'),
          idx: 1,
          rect: share(0.15, 0.567, 0.85, 0.822),
          kind: textKind.centeredBody,
        },
      ],
    },
    {
      name: tr('Title and Content'),
      type: 'obj',
      placeholders: [title, content(1, masterBody ? {} : { rect: body })],
    },
    {
      name: tr('Two Content'),
      type: 'twoObj',
      placeholders: [
        title,
        content(1, { ...half, rect: { ...body, right: middle - gap } }),
        content(2, { ...half, rect: { ...body, left: middle + gap } }),
      ],
    },
    { name: tr('Title Only'), type: 'titleOnly', placeholders: [title] },
    { name: tr('Blank ¦layout'), type: 'blank', placeholders: [] },
  ];
}

/**
 * The layout of a slide: that of its arrangement, unless the slide has placeholders for which there is no place. Some
 * programs call every slide blank.
 */
export function layoutOfSlide({ arrangement, shapes }: Pick<PptSlide, 'arrangement' | 'shapes'>): number {
  // Shapes that are no placeholders give an empty list here and so drop out.
  const held = shapes.flatMap(({ placeholder }) => placeholder ?? []);
  const hasTitle = held.some(each => each === 'title' || each === 'ctrTitle');
  // All but titles, dates, footers, numbers and headers need a place for content.
  const contents = held.filter(each => !outsideContent.has(each)).length;
  const usual = layoutOfArrangement(arrangement);
  const [titles, places] = roomOfLayouts[usual]!;
  // The arrangement holds when its layout has enough places, and a title if the slide has one. A
  // slide called blank with a title and one text fails this and gets the layout with one content.
  if (contents <= places && (titles || !hasTitle)) return usual;
  // Only a title without room leads here, as no content can't be too much for a layout.
  if (contents === 0) return layoutIndex.titleOnly;
  // Three or more contents get the layout with two as well, since none has more places.
  return contents === 1 ? layoutIndex.content : layoutIndex.twoContents;
}

const outsideContent: ReadonlySet<PlaceholderType> = new Set([
  'title',
  'ctrTitle',
  'dt',
  'ftr',
  'sldNum',
  'hdr',
]);

/** Whether each layout has a title, and how many other placeholders. */
const roomOfLayouts: readonly (readonly [hasTitle: boolean, contents: number])[] = [
  [true, 1],
  [true, 1],
  [true, 2],
  [true, 0],
  [false, 0],
];

/**
 * Numbers that aren't named here, also unknown ones, get a title with one content.
 */
function layoutOfArrangement(arrangement: number): number {
  if (arrangement === 0) return layoutIndex.title;
  if (arrangement === 7) return layoutIndex.titleOnly;
  if (arrangement >= 8 && arrangement <= 14) return layoutIndex.twoContents;
  return arrangement === 15 || arrangement === 16 ? layoutIndex.blank : layoutIndex.content;
}

const whole = Math.round;

export function layoutPlaceholderXml(
  { type, name, idx, rect, kind }: LayoutPlaceholder,
  page: PagePart,
): string {
  const id = page.nextId();
  const { styles } = page;
  // Compared with undefined, so that an index of 0 would still be written.
  const mark = `${type ? ` type="${type}"` : ''}${idx === undefined ? '' : ` idx="${idx}"`}`;
  const frame = rect
    ? `<a:xfrm><a:off x="${whole(rect.left)}" y="${whole(rect.top)}"/><a:ext cx="${whole(rect.right - rect.left)}" cy="${whole(rect.bottom - rect.top)}"/></a:xfrm>`
    : '';
  // Only a kind with a style of its own fills the list style. Otherwise it stays empty, and the
  // text looks as the master says.
  const own = kind === undefined ? undefined : styles.ownOf(kind);
  return `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="${attributeText(`${name} ${id - 1}`)}"/><p:cNvSpPr><a:spLocks noGrp="1"/></p:cNvSpPr><p:nvPr><p:ph${mark}/></p:nvPr></p:nvSpPr><p:spPr>${frame}</p:spPr><p:txBody><a:bodyPr/><a:lstStyle>${own ? page.levels(own, styles.of(kind!)) : ''}</a:lstStyle><a:p><a:endParaRPr/></a:p></p:txBody></p:sp>`;
}

/**
 * The indexes are those of fixedIndexes in page-part.ts. Both have to change together, because a
 * slide's placeholder finds its layout's by this number.
 */
const footers = [
  ['dt', tr('Date Placeholder'), 10],
  ['ftr', tr('Footer Placeholder'), 11],
  ['sldNum', tr('Slide Number Placeholder'), 12],
] as const;

/** Date, footer and number as the master places them; those that it lacks are left out. */
export const layoutFootersXml = ({ shapes }: PptMaster, nextId: () => number): string =>
  footers
    .filter(([type]) => shapes.some(({ placeholder }) => placeholder === type))
    .map(([type, name, idx]) => {
      const id = nextId();
      const text =
        type === 'sldNum'
          ? '<a:fld id="{B6F15528-21DE-4FAA-801E-634DDDAF4B2B}" type="slidenum"><a:rPr/><a:t>‹#›</a:t></a:fld>'
          : '';
      // The empty shape properties leave place and size to the master's placeholder of the same
      // type, which the filter has made sure of.
      return `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="${name} ${id - 1}"/><p:cNvSpPr><a:spLocks noGrp="1"/></p:cNvSpPr><p:nvPr><p:ph type="${type}" sz="quarter" idx="${idx}"/></p:nvPr></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:lstStyle/><a:p>${text}<a:endParaRPr/></a:p></p:txBody></p:sp>`;
    })
    .join('');
