// The master of new presentations and the eleven layouts that people choose from, as tables of placeholders.

import { tr } from '#types/tr.ts';
import { drawingNamespace, escapeXml, type NewPart, relationshipNamespace } from './package-parts.ts';
import { themePart } from './theme.ts';

/** Left, top, width and height in EMU. */
type Place = readonly [x: number, y: number, width: number, height: number];

/**
 * One description serves the master, the layouts and the slides; `shape` turns it into XML and
 * leaves out the attributes for fields that aren't set.
 */
interface Placeholder {
  /**
   * Without a type the placeholder takes any content, which is the format's default; `content`
   * relies on that.
   */
  readonly type?: 'title' | 'ctrTitle' | 'subTitle' | 'body' | 'pic' | 'dt' | 'ftr' | 'sldNum';
  readonly name: string;
  /**
   * Ties a slide's placeholder to the one on its layout, so it must be unique within a layout. The
   * footers hold 10 to 12 there, and the layouts' own stay between 1 and 4.
   */
  readonly idx?: number;
  readonly size?: 'half' | 'quarter';
  readonly vertical?: true;
  /** Without one, the place of the master's placeholder holds. */
  readonly place?: Place;
  /**
   * Where the text stands in its box from top to bottom; its alignment from left to right comes
   * from `list`.
   */
  readonly anchor?: 't' | 'b' | 'ctr';
  /** What the list styles of this placeholder change; see `levels`. */
  readonly list?: string;
  /** The prompt, a paragraph for each level. */
  readonly text?: readonly string[];
}

interface Layout {
  readonly name: string;
  /**
   * The format's own name for the kind of layout, written into the `type` attribute, so it isn't
   * free text and isn't translated.
   */
  readonly type: string;
  readonly placeholders: readonly Placeholder[];
}

/**
 * Goes on the root element of each part. The fragments built below use the prefixes a, r and p
 * without declaring them.
 */
export const slideNamespaces = `xmlns:a="${drawingNamespace}" xmlns:r="${relationshipNamespace}" xmlns:p="http://schemas.openxmlformats.org/presentationml/2006/main"`;
const titleText = [tr('Click to edit Master title style')];
/**
 * The position in this array is the outline level: `paragraphs` writes the third line with
 * `lvl="2"`.
 */
const levelsText = [
  tr('Click to edit Master text styles'),
  tr('Second level'),
  tr('Third level'),
  tr('Fourth level'),
  tr('Fifth level'),
];
const firstLevel = levelsText.slice(0, 1);

/** Sizes in hundredths of a point for the levels from the first on. */
const levels = (
  sizes: readonly number[],
  { plain = false, center = false, bold = false, color = '' } = {},
): string =>
  sizes
    .map((size, level) => {
      // Plain levels drop the bullet and the hanging indent that the master's body style gives
      // them, and keep a left margin: level index 2 gets 2 × 457200 = 914400. `center` has an
      // effect only together with `plain`.
      const attributes = plain ? ` marL="${level * 457200}" indent="0"${center ? ' algn="ctr"' : ''}` : '';
      // A colour is a child element, so the tag stays open for it; without one it closes itself. A
      // size of 2400 is 24 points.
      const run = `<a:defRPr sz="${size}"${bold ? ' b="1"' : ''}${color ? `>${color}</a:defRPr>` : '/>'}`;
      // Indexes count from 0 but the element names from 1, so the first size goes into `lvl1pPr`.
      // Levels beyond the given sizes are not written and keep what they inherit.
      return `<a:lvl${level + 1}pPr${attributes}>${plain ? '<a:buNone/>' : ''}${run}</a:lvl${level + 1}pPr>`;
    })
    .join('');
const tint = '<a:solidFill><a:schemeClr val="tx1"><a:tint val="75000"/></a:schemeClr></a:solidFill>';
const smallText = levels([1600, 1400, 1200, 1000, 1000, 1000, 1000, 1000, 1000], { plain: true });

/**
 * `rest` comes last, so a layout can replace the defaults, as the vertical title does with its
 * name. Without a place the key is left out altogether, and the master's place holds.
 */
const title = (place?: Place, rest: Partial<Placeholder> = {}): Placeholder => ({
  type: 'title',
  name: tr('Title'),
  text: titleText,
  ...(place ? { place } : {}),
  ...rest,
});
const content = (idx: number, place?: Place, rest: Partial<Placeholder> = {}): Placeholder => ({
  name: tr('Content Placeholder'),
  idx,
  text: levelsText,
  ...(place ? { place } : {}),
  ...rest,
});
/**
 * Shows one prompt line unless `rest` brings others; the master passes all five. `place` may be
 * undefined but has to be passed, because `rest` follows it.
 */
const text = (idx: number, place: Place | undefined, rest: Partial<Placeholder>): Placeholder => ({
  type: 'body',
  name: tr('Text Placeholder'),
  idx,
  text: firstLevel,
  ...(place ? { place } : {}),
  ...rest,
});
/**
 * Two layouts share this title and the text below. The title ends at 457200 + 1600200 = 2057400,
 * just where the text begins, so moving one means moving the other.
 */
const captionTitle = title([839788, 457200, 3932237, 1600200], { anchor: 'b', list: levels([3200]) });
/**
 * Its idx is 2 because the content or the picture beside it has 1.
 */
const captionText = text(2, [839788, 2057400, 3932237, 3811588], { list: smallText });
/**
 * `as const` keeps the anchor as the literal 'b'; as a plain string it wouldn't fit the type of
 * `Placeholder`.
 */
const comparisonHead = {
  anchor: 'b',
  list: levels([2400, 2000, 1800, 1600, 1600, 1600, 1600, 1600, 1600], { plain: true, bold: true }),
} as const;

/**
 * The order matters: a layout's index gives its part name, its relationship id and its id in the
 * master, and new presentations build their slide from the first entry. Places are measured on a
 * slide of 12192000 by 6858000. In the layout with two contents, the left box ends at 838200 +
 * 5181600 = 6019800, which leaves 152400 before the right one.
 */
export const layouts: readonly Layout[] = [
  {
    name: tr('Title Slide'),
    type: 'title',
    placeholders: [
      {
        type: 'ctrTitle',
        name: tr('Title'),
        place: [1524000, 1122363, 9144000, 2387600],
        anchor: 'b',
        list: '<a:lvl1pPr algn="ctr"><a:defRPr sz="6000"/></a:lvl1pPr>',
        text: titleText,
      },
      {
        type: 'subTitle',
        name: tr('Subtitle'),
        idx: 1,
        place: [1524000, 3602038, 9144000, 1655762],
        list: levels([2400, 2000, 1800, 1600, 1600, 1600, 1600, 1600, 1600], { plain: true, center: true }),
        text: [tr('Click to edit Master subtitle style')],
      },
    ],
  },
  { name: tr('Title and Content'), type: 'obj', placeholders: [title(), content(1)] },
  {
    name: tr('Section Header'),
    type: 'secHead',
    placeholders: [
      title([831850, 1709738, 10515600, 2852737], { anchor: 'b', list: levels([6000]) }),
      text(1, [831850, 4589463, 10515600, 1500187], {
        list: levels([2400, 2000, 1800, 1600, 1600, 1600, 1600, 1600, 1600], { plain: true, color: tint }),
      }),
    ],
  },
  {
    name: tr('Two Content'),
    type: 'twoObj',
    placeholders: [
      title(),
      content(1, [838200, 1825625, 5181600, 4351338], { size: 'half' }),
      content(2, [6172200, 1825625, 5181600, 4351338], { size: 'half' }),
    ],
  },
  {
    name: tr('Comparison ¦layout'),
    type: 'twoTxTwoObj',
    placeholders: [
      title([839788, 365125, 10515600, 1325563]),
      text(1, [839788, 1681163, 5157787, 823912], comparisonHead),
      content(2, [839788, 2505075, 5157787, 3684588], { size: 'half' }),
      text(3, [6172200, 1681163, 5183188, 823912], comparisonHead),
      content(4, [6172200, 2505075, 5183188, 3684588], { size: 'half' }),
    ],
  },
  { name: tr('Title Only'), type: 'titleOnly', placeholders: [title()] },
  { name: tr('Blank ¦layout'), type: 'blank', placeholders: [] },
  {
    name: tr('Content with Caption'),
    type: 'objTx',
    placeholders: [
      captionTitle,
      content(1, [5183188, 987425, 6172200, 4873625], {
        list: levels([3200, 2800, 2400, 2000, 2000, 2000, 2000, 2000, 2000]),
      }),
      captionText,
    ],
  },
  {
    name: tr('Picture with Caption'),
    type: 'picTx',
    placeholders: [
      captionTitle,
      {
        type: 'pic',
        name: tr('Picture Placeholder'),
        idx: 1,
        place: [5183188, 987425, 6172200, 4873625],
        list: levels([3200, 2800, 2400, 2000, 2000, 2000, 2000, 2000, 2000], { plain: true }),
        text: [tr('Click icon to add picture')],
      },
      captionText,
    ],
  },
  {
    name: tr('Title and Vertical Text'),
    type: 'vertTx',
    placeholders: [
      title(),
      { ...text(1, undefined, { vertical: true }), name: tr('Vertical Text Placeholder'), text: levelsText },
    ],
  },
  {
    name: tr('Vertical Title and Text'),
    type: 'vertTitleAndTx',
    placeholders: [
      title([8724900, 365125, 2628900, 5811838], { vertical: true, name: tr('Vertical Title') }),
      {
        ...text(1, [838200, 365125, 7734300, 5811838], { vertical: true }),
        name: tr('Vertical Text Placeholder'),
        text: levelsText,
      },
    ],
  },
];

/** At the foot of every layout, placed and aligned by the master. */
const footers: readonly Placeholder[] = [
  { type: 'dt', name: tr('Date Placeholder'), idx: 10, size: 'half' },
  { type: 'ftr', name: tr('Footer Placeholder'), idx: 11, size: 'quarter' },
  { type: 'sldNum', name: tr('Slide Number Placeholder'), idx: 12, size: 'quarter' },
];
/**
 * Matched to `footers` by index, so both need the same order and length. The right box ends at
 * 8610600 + 2743200 = 11353800, which leaves the same 838200 at the edge as the left box.
 */
const footerPlaces: readonly (readonly [place: Place, align: string])[] = [
  [[838200, 6356350, 2743200, 365125], 'l'],
  [[4038600, 6356350, 4114800, 365125], 'ctr'],
  [[8610600, 6356350, 2743200, 365125], 'r'],
];

/**
 * `id` must be unique within the shape tree. Callers count from 2, because `shapeTree` gives 1 to
 * the root group.
 */
function shape(placeholder: Placeholder, id: number, language: string, onMaster = false): string {
  const { type, name, idx, size, vertical, place, anchor, list = '', text: lines = [] } = placeholder;
  // Unset marks become undefined or false and are filtered out before joining. `idx` is compared
  // with undefined so that an index of 0 would still be written.
  const marks = [
    type && ` type="${type}"`,
    vertical && ' orient="vert"',
    size && ` sz="${size}"`,
    idx !== undefined && ` idx="${idx}"`,
  ];
  // Without a place `spPr` stays empty, and the position is inherited from the layout or the
  // master. The rectangle is spelled out on the master only.
  const box = place
    ? `<a:xfrm><a:off x="${place[0]}" y="${place[1]}"/><a:ext cx="${place[2]}" cy="${place[3]}"/></a:xfrm>${onMaster ? '<a:prstGeom prst="rect"><a:avLst/></a:prstGeom>' : ''}`
    : '';
  // The master states direction and insets in full: 91440 EMU is a tenth of an inch, 45720 half of
  // that. Other shapes inherit them and write a direction only when their text is vertical.
  const insets = onMaster
    ? ' vert="horz" lIns="91440" tIns="45720" rIns="91440" bIns="45720" rtlCol="0"'
    : vertical
      ? ' vert="eaVert"'
      : '';
  // Lets long text shrink to fit its box. Only the master's title and body say so, and the layouts
  // inherit it; a child here means that `bodyPr` can't close itself.
  const fit = onMaster && (type === 'title' || type === 'body') ? '<a:normAutofit/>' : '';
  const body = `<a:bodyPr${insets}${anchor ? ` anchor="${anchor}"` : ''}${fit ? `>${fit}</a:bodyPr>` : '/>'}`;
  // The number in the name is one below the id, so the first shape, with id 2, is numbered 1.
  // `noGrp` keeps the placeholder from being grouped with other shapes.
  return `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="${name} ${id - 1}"/><p:cNvSpPr><a:spLocks noGrp="1"/></p:cNvSpPr><p:nvPr><p:ph${marks.filter(Boolean).join('')}/></p:nvPr></p:nvSpPr><p:spPr>${box}</p:spPr><p:txBody>${body}<a:lstStyle>${list}</a:lstStyle>${paragraphs(type, lines, language)}</p:txBody></p:sp>`;
}

function paragraphs(type: Placeholder['type'], lines: readonly string[], language: string): string {
  const end = `<a:endParaRPr lang="${language}"/>`;
  // Comes before the test for empty lines, because the slide number has no prompt text and would
  // otherwise end up as an empty paragraph without its field.
  if (type === 'sldNum') {
    return `<a:p><a:fld id="{B6F15528-21DE-4FAA-801E-634DDDAF4B2B}" type="slidenum"><a:rPr lang="${language}"/><a:t>‹#›</a:t></a:fld>${end}</a:p>`;
  }
  // A text body must hold at least one paragraph, so the date, the footer and the placeholders on
  // a slide get an empty one that carries just the language.
  if (lines.length === 0) return `<a:p>${end}</a:p>`;
  return lines
    .map((line, level) => {
      // Level 0 is the default and needs no mark.
      const place = level > 0 ? `<a:pPr lvl="${level}"/>` : '';
      return `<a:p>${place}<a:r><a:rPr lang="${language}"/><a:t>${escapeXml(line)}</a:t></a:r></a:p>`;
    })
    .join('');
}

/**
 * The root group has no size or offset of its own, so the shapes inside keep slide coordinates.
 */
const shapeTree = (shapes: readonly string[]) =>
  `<p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="0" cy="0"/><a:chOff x="0" y="0"/><a:chExt cx="0" cy="0"/></a:xfrm></p:grpSpPr>${shapes.join('')}</p:spTree>`;

/** The shapes of a slide made from a layout: its own placeholders, empty. */
export function slideShapes(layout: Layout, language: string): string {
  // Only type, name and idx are passed on. Place, list styles and prompts stay behind, so the
  // slide inherits them from its layout and later changes to the layout still reach it. The
  // footers aren't copied either.
  return shapeTree(
    layout.placeholders.map(({ type, name, idx }, index) =>
      shape({ name, ...(type ? { type } : {}), ...(idx === undefined ? {} : { idx }) }, index + 2, language),
    ),
  );
}

function layoutPart(layout: Layout, language: string): NewPart {
  // The footers follow the layout's own placeholders and the ids run on: with a title and two
  // contents at 2 to 4, the footers get 5 to 7.
  const shapes = [...layout.placeholders, ...footers].map((placeholder, index) =>
    shape(placeholder, index + 2, language),
  );
  return {
    type: 'presentationml.slideLayout',
    xml: `<p:sldLayout ${slideNamespaces} type="${layout.type}" preserve="1"><p:cSld name="${layout.name}">${shapeTree(shapes)}</p:cSld><p:clrMapOvr><a:masterClrMapping/></p:clrMapOvr></p:sldLayout>`,
    links: { rId1: ['slideMaster', '../slideMasters/slideMaster1.xml'] },
  };
}

const textColor = '<a:solidFill><a:schemeClr val="tx1"/></a:solidFill>';
/**
 * The plus sign makes these references to the theme's fonts, `mj` for headings and `mn` for body
 * text, so a change of theme changes the text as well.
 */
const themeFonts = (theme: 'mj' | 'mn') =>
  `<a:latin typeface="+${theme}-lt"/><a:ea typeface="+${theme}-ea"/><a:cs typeface="+${theme}-cs"/>`;

function textStyles(): string {
  const bodySizes = [2800, 2400, 2000, 1800, 1800, 1800, 1800, 1800, 1800];
  const bodyLevels = bodySizes.map((size, level) => {
    // The negative indent moves the first line back by 228600, so the bullet stands at `level *
    // 457200`. On the second level the text starts at 685800 and the bullet at 457200.
    const left = 228600 + level * 457200;
    return `<a:lvl${level + 1}pPr marL="${left}" indent="-228600" algn="l" defTabSz="914400" rtl="0" eaLnBrk="1" latinLnBrk="0" hangingPunct="1"><a:lnSpc><a:spcPct val="90000"/></a:lnSpc><a:spcBef><a:spcPts val="${level === 0 ? 1000 : 500}"/></a:spcBef><a:buFont typeface="Arial"/><a:buChar char="•"/><a:defRPr sz="${size}" kern="1200">${textColor}${themeFonts('mn')}</a:defRPr></a:lvl${level + 1}pPr>`;
  });
  return `<p:txStyles><p:titleStyle><a:lvl1pPr algn="l" defTabSz="914400" rtl="0" eaLnBrk="1" latinLnBrk="0" hangingPunct="1"><a:lnSpc><a:spcPct val="90000"/></a:lnSpc><a:spcBef><a:spcPct val="0"/></a:spcBef><a:buNone/><a:defRPr sz="4400" kern="1200">${textColor}${themeFonts('mj')}</a:defRPr></a:lvl1pPr></p:titleStyle><p:bodyStyle>${bodyLevels.join('')}</p:bodyStyle><p:otherStyle>${plainLevels()}</p:otherStyle></p:txStyles>`;
}

/** Nine levels of plain text, each indented a step further: text boxes and the whole presentation use them. */
export function plainLevels(): string {
  // The margins run from 0 to 8 × 457200 = 3657600. No bullet is set, unlike in the master's body
  // levels.
  return Array.from(
    { length: 9 },
    (_, level) =>
      `<a:lvl${level + 1}pPr marL="${level * 457200}" algn="l" defTabSz="914400" rtl="0" eaLnBrk="1" latinLnBrk="0" hangingPunct="1"><a:defRPr sz="1800" kern="1200">${textColor}${themeFonts('mn')}</a:defRPr></a:lvl${level + 1}pPr>`,
  ).join('');
}

/** The master with its theme, and the layouts, by part name. */
export function masterAndLayouts(language: string): Readonly<Record<string, NewPart>> {
  // The sequence decides the ids: title 2, body 3, then the footers 4 to 6. `true` makes `shape`
  // write geometry and insets in full, since the layouts inherit from here.
  const shapes = [
    title([838200, 365125, 10515600, 1325563], { anchor: 'ctr' }),
    text(1, [838200, 1825625, 10515600, 4351338], { text: levelsText }),
    ...footers.map((footer, index): Placeholder => {
      // The date, for example, takes the first place, aligned left. Its idx becomes 2 here but is
      // 10 on the layouts; what the two have in common is the type.
      const [place, align] = footerPlaces[index]!;
      const list = `<a:lvl1pPr algn="${align}"><a:defRPr sz="1200">${tint}</a:defRPr></a:lvl1pPr>`;
      return { ...footer, idx: index + 2, place, anchor: 'ctr', list };
    }),
  ].map((placeholder, index) => shape(placeholder, index + 2, language, true));
  // These ids continue from the master's own 2147483648 in `presentation.xml` and must not collide
  // with it: eleven layouts take 2147483649 to 2147483659. The relationship ids must match the
  // links of the master below.
  const ids = layouts.map((_, index) => `<p:sldLayoutId id="${2147483649 + index}" r:id="rId${index + 1}"/>`);
  // Relative to `ppt/`, so that one function serves both the master's links, with `../` in front,
  // and the part names, with `ppt/`.
  const layoutName = (index: number) => `slideLayouts/slideLayout${index + 1}.xml`;
  // The layouts take rId1 to rId11 and the theme the next one, rId12, so adding a layout shifts
  // the theme's id by itself.
  const master: NewPart = {
    type: 'presentationml.slideMaster',
    xml: `<p:sldMaster ${slideNamespaces}><p:cSld><p:bg><p:bgRef idx="1001"><a:schemeClr val="bg1"/></p:bgRef></p:bg>${shapeTree(shapes)}</p:cSld><p:clrMap bg1="lt1" tx1="dk1" bg2="lt2" tx2="dk2" accent1="accent1" accent2="accent2" accent3="accent3" accent4="accent4" accent5="accent5" accent6="accent6" hlink="hlink" folHlink="folHlink"/><p:sldLayoutIdLst>${ids.join('')}</p:sldLayoutIdLst>${textStyles()}</p:sldMaster>`,
    links: {
      ...Object.fromEntries(
        layouts.map((_, index) => [`rId${index + 1}`, ['slideLayout', `../${layoutName(index)}`] as const]),
      ),
      [`rId${layouts.length + 1}`]: ['theme', '../theme/theme1.xml'],
    },
  };
  // `presentation.xml` links to this same theme part, so its name has to agree with the link
  // there.
  return {
    'ppt/slideMasters/slideMaster1.xml': master,
    ...Object.fromEntries(
      layouts.map((layout, index) => [`ppt/${layoutName(index)}`, layoutPart(layout, language)]),
    ),
    'ppt/theme/theme1.xml': themePart,
  };
}
