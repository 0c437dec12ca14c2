// New layouts: a title and places for content, standing where the master has room for them.
import { newGuid } from '#core/bytes/new-guid.ts';
import { create } from '#core/lossless/edit.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { registerLayout } from '#pptx/building/other-decks/copy-design.ts';
import { addLink } from '#pptx/building/package-links.ts';
import { getSlideSize } from '#pptx/building/slide-size/resize-slides.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { deckLanguage } from '#pptx/edit/presentation/language.ts';
import { ensureContentTypeOverride } from '#pptx/stored/links/edit-content-types.ts';
import { nextRelatedPartPath } from '#pptx/stored/links/edit-relationships.ts';
import { readAttributes } from '#pptx/stored/markup/attributes.ts';
import { rootElement } from '#pptx/stored/markup/element.ts';
import { tr } from '#types/tr.ts';
import { masterAt } from './master-list.ts';

/** A part of the slide, counted from its corner in hundredths of its size. */
type Region = readonly [x: number, y: number, width: number, height: number];

/**
 * A slot without a type becomes a general content placeholder. One without a region gets no
 * position of its own and takes that of the master.
 */
interface Slot {
  readonly type?: string;
  readonly region?: Region;
  /** A title that ends above the middle of its slide, or the lines that begin below it. */
  readonly anchor?: 'b' | 't';
}

interface LayoutForm {
  /** What programs call a layout of this form. */
  readonly type?: string;
  /**
   * The order matters: a slot's place in this list goes into its shape id, its name and often its
   * idx. Footers are added behind.
   */
  readonly slots: readonly Slot[];
}

/**
 * Has no region, so that it follows the master's title. writeLayout adds titleRegion when the
 * master has none.
 */
const title: Slot = { type: 'title' };
/**
 * The halves span 7 to 49 and 51 to 93, which leaves a gap of 2 and equal margins of 7. All three
 * run from 27 down to 90.
 */
const [left, right, whole]: readonly Region[] = [
  [7, 27, 42, 63],
  [51, 27, 42, 63],
  [7, 27, 86, 63],
];
/**
 * The same columns, cut into rows from 27 to 57 and from 60 to 90, so quarters line up with a half
 * beside them.
 */
const [topLeft, topRight, lowLeft, lowRight]: readonly Region[] = [
  [7, 27, 42, 30],
  [51, 27, 42, 30],
  [7, 60, 42, 30],
  [51, 60, 42, 30],
];
/**
 * Leaves out what isn't given, so a content slot has no type key at all.
 */
const at = (region: Region | undefined, type?: string): Slot => ({
  ...(type && { type }),
  ...(region && { region }),
});

/** For a master that has no place for titles. */
const titleRegion: Region = [7, 5, 86, 17];

/** The forms that a new slide may ask for by name. */
const forms: Readonly<Record<string, LayoutForm>> = {
  'title slide': {
    type: 'title',
    slots: [
      { type: 'ctrTitle', region: [12, 18, 76, 34], anchor: 'b' },
      { type: 'subTitle', region: [12, 55, 76, 22], anchor: 't' },
    ],
  },
  'section header': {
    type: 'secHead',
    slots: [
      { type: 'title', region: [7, 28, 86, 32], anchor: 'b' },
      { type: 'body', region: [7, 62, 86, 20], anchor: 't' },
    ],
  },
  blank: { type: 'blank', slots: [] },
  'title only': { type: 'titleOnly', slots: [title] },
  'title and content': { type: 'obj', slots: [title, at(whole)] },
  'title and text': { type: 'tx', slots: [title, at(whole, 'body')] },
  'two content': { type: 'twoObj', slots: [title, at(left), at(right)] },
  'title and 2-column text': { type: 'twoColTx', slots: [title, at(left, 'body'), at(right, 'body')] },
  'title, text and content': { type: 'txAndObj', slots: [title, at(left, 'body'), at(right)] },
  'title, content and text': { type: 'objAndTx', slots: [title, at(left), at(right, 'body')] },
  'title and table': { type: 'tbl', slots: [title, at(whole, 'tbl')] },
  'title and chart': { type: 'chart', slots: [title, at(whole, 'chart')] },
  'title, content and 2 content': {
    type: 'objAndTwoObj',
    slots: [title, at(left), at(topRight), at(lowRight)],
  },
  'title, 2 content and content': {
    type: 'twoObjAndObj',
    slots: [title, at(topLeft), at(lowLeft), at(right)],
  },
  'title and 4 content': {
    type: 'fourObj',
    slots: [title, at(topLeft), at(topRight), at(lowLeft), at(lowRight)],
  },
};

export interface NewLayout {
  /**
   * Becomes the layout's name; layoutOfForm also looks up the form by it.
   */
  readonly name: string;
  /**
   * Language of the prompts; the deck's own when left out.
   */
  readonly lang?: string | undefined;
  /** The layout stays when no slide uses it. */
  readonly preserve?: boolean;
}

/** Adds a layout with a title and the footers of its master, and gives its part. */
export function addLayout(scope: EditScope, master: string, layout: NewLayout): string {
  // A form without a type, which writeLayout marks as userDrawn.
  return writeLayout(scope, master, { slots: [title] }, layout);
}

/** A layout of a known form on a master: the one that it has, else a new one. Fails for other names. */
export function layoutOfForm(scope: EditScope, master: string, layout: NewLayout): string {
  // " Title Slide " and "title slide" ask for the same form.
  const key = layout.name.trim().toLowerCase();
  // A plain lookup would also find inherited members: a layout named "constructor" would give a
  // function instead of failing.
  const form = Object.hasOwn(forms, key) ? forms[key] : undefined;
  if (form === undefined) throw new Error(`Legacy slide layout "${layout.name}" is not supported`);
  const typeOf = (path: string) => readAttributes(rootElement(scope.text(path)).xml).type;
  // Compares types, not names, so a renamed or translated layout is found too. The first match in
  // catalog order wins.
  const known = masterAt(scope.builder, master).layouts.find(
    ({ partPath }) => typeOf(partPath) === form.type,
  );
  // A layout that is there already is given back as it stands; name, lang and preserve apply to a
  // new one only.
  return known?.partPath ?? writeLayout(scope, master, form, layout);
}

const contentType = 'application/vnd.openxmlformats-officedocument.presentationml.slideLayout+xml';
const namespaces = {
  'xmlns:a': 'http://schemas.openxmlformats.org/drawingml/2006/main',
  'xmlns:r': 'http://schemas.openxmlformats.org/officeDocument/2006/relationships',
  'xmlns:p': 'http://schemas.openxmlformats.org/presentationml/2006/main',
};

/**
 * Builds the whole layout as a tree, stores it, and then ties it to its master. Serves both
 * addLayout and layoutOfForm.
 */
function writeLayout(scope: EditScope, master: string, form: LayoutForm, layout: NewLayout): string {
  const { builder, parts } = scope;
  const lang = layout.lang ?? deckLanguage(builder);
  // The fallback is 13.333 by 7.5 inches, at 914,400 EMU to the inch.
  const { widthEmu, heightEmu } = getSlideSize(builder) ?? { widthEmu: 12_192_000, heightEmu: 6_858_000 };
  // Footers get no region, so they need a counterpart on the master to take their place from.
  // Those that the master lacks are left out.
  const footers = ['dt', 'ftr', 'sldNum'].filter(type => scope.text(master).includes(`type="${type}"`));
  const hasTitle = /type="(?:title|ctrTitle)"/.test(scope.text(master));
  // The slot is spread last, so a region of its own wins over titleRegion, as with the title of a
  // section header.
  const placed = (slot: Slot): Slot =>
    slot.type === 'title' && !hasTitle ? { region: titleRegion, ...slot } : slot;
  const slots = [...form.slots.map(placed), ...footers.map((type): Slot => ({ type }))];
  const shapes = slots.map((slot, index) => placeholder(slot, index, lang, [widthEmu, heightEmu]));
  const tree = create('p:spTree', {}, [treeIdentity(), create('p:grpSpPr'), ...shapes]);
  // preserve is written unless it is explicitly false, so leaving it out keeps the layout. A form
  // has either a type or the userDrawn mark.
  const root = create(
    'p:sldLayout',
    {
      ...namespaces,
      ...(form.type && { type: form.type }),
      ...(layout.preserve !== false && { preserve: 1 }),
      ...(form.type === undefined && { userDrawn: 1 }),
    },
    [
      create('p:cSld', { name: layout.name }, [tree]),
      create('p:clrMapOvr', {}, [create('a:masterClrMapping')]),
    ],
  );
  const path = nextRelatedPartPath(parts, '/ppt/slideLayouts/slideLayout0.xml');
  // The part is stored first; its content type, its link to the master and its registration with
  // the master follow and refer to this path.
  builder.setPartXml(path, `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n${serialize(root)}`);
  ensureContentTypeOverride(parts, path, contentType);
  addLink(parts, path, 'slideMaster', master);
  registerLayout(builder, master, path);
  return path;
}

/**
 * The group takes shape id 1, which is why placeholders count from 2.
 */
const treeIdentity = () =>
  create('p:nvGrpSpPr', {}, [
    create('p:cNvPr', { id: 1, name: '' }),
    create('p:cNvGrpSpPr'),
    create('p:nvPr'),
  ]);

/**
 * Types that are missing here get the five level prompts, apart from the footers, which promptsOf
 * handles before.
 */
const prompts: Readonly<Record<string, string>> = {
  title: tr('Click to edit Master title style'),
  ctrTitle: tr('Click to edit Master title style'),
  subTitle: tr('Click to edit Master subtitle style'),
};
const names: Readonly<Record<string, string>> = {
  title: tr('Title'),
  ctrTitle: tr('Title'),
  subTitle: tr('Subtitle'),
  dt: tr('Date Placeholder'),
  ftr: tr('Footer Placeholder'),
  sldNum: tr('Slide Number Placeholder'),
  body: tr('Text Placeholder'),
  tbl: tr('Table Placeholder'),
  chart: tr('Chart Placeholder'),
};
const footerIndexes: Readonly<Record<string, number>> = { dt: 10, ftr: 11, sldNum: 12 };
const levelPrompts = [
  tr('Click to edit Master text styles'),
  tr('Second level'),
  tr('Third level'),
  tr('Fourth level'),
  tr('Fifth level'),
];

/**
 * Turns a slot into a shape. index is its place among all slots, footers included, which keeps ids
 * and numbered names unique in the layout.
 */
function placeholder(slot: Slot, index: number, lang: string, size: readonly [number, number]): LosslessNode {
  const { type, region, anchor } = slot;
  const isTitle = type === 'title' || type === 'ctrTitle';
  // Titles go without an idx and footers have fixed ones. Content and subtitles use their index,
  // other types their index plus 12, which puts them past the footers' 10 to 12. For "title, text
  // and content" the text at index 1 gets 13 and the content at index 2 gets 2.
  const idx = isTitle
    ? undefined
    : (footerIndexes[type ?? ''] ?? index + (type && type !== 'subTitle' ? 12 : 0));
  const isFooter = type !== undefined && type in footerIndexes;
  const holder = create('p:ph', {
    ...(type && { type }),
    ...(isFooter && { sz: type === 'dt' ? 'half' : 'quarter' }),
    ...(idx !== undefined && { idx }),
  });
  const name = `${names[type ?? ''] ?? tr('Content Placeholder')} ${index + 1}`;
  return create('p:sp', {}, [
    create('p:nvSpPr', {}, [
      create('p:cNvPr', { id: index + 2, name }),
      create('p:cNvSpPr', {}, [create('a:spLocks', { noGrp: 1 })]),
      create('p:nvPr', {}, [holder]),
    ]),
    create('p:spPr', {}, region ? [placeOf(region, size)] : []),
    create('p:txBody', {}, [
      create('a:bodyPr', { ...(anchor && { anchor }) }),
      create('a:lstStyle', {}, levelsOf(slot)),
      ...promptsOf(type, lang),
    ]),
  ]);
}

/** A title that has the slide for itself stands over its lines, which are no list. */
function levelsOf({ type, anchor }: Slot): LosslessNode[] {
  // Lines below a title lose indent and bullet, and a subtitle is centered as well. Slots without
  // an anchor get an empty list style, so the master's levels hold.
  if (anchor === 't') {
    const level = { marL: 0, indent: 0, ...(type === 'subTitle' && { algn: 'ctr' }) };
    return [create('a:lvl1pPr', level, [create('a:buNone')])];
  }
  return anchor === 'b' ? [create('a:lvl1pPr', { algn: type === 'ctrTitle' ? 'ctr' : 'l' })] : [];
}

/**
 * On a slide of 12,192,000 by 6,858,000 the region [7, 27, 86, 63] gives the offset 853,440 and
 * 1,851,660 and the extent 10,485,120 by 4,320,540. Rounding keeps EMU whole.
 */
function placeOf([x, y, width, height]: Region, [cx, cy]: readonly [number, number]): LosslessNode {
  const part = (length: number, hundredths: number) => Math.round((length * hundredths) / 100);
  return create('a:xfrm', {}, [
    create('a:off', { x: part(cx, x), y: part(cy, y) }),
    create('a:ext', { cx: part(cx, width), cy: part(cy, height) }),
  ]);
}

/** What a placeholder of a layout says: its levels look as the master has them. */
export function promptsOf(type: string | undefined, lang: string): LosslessNode[] {
  const run = (text: string) => create('a:r', {}, [create('a:rPr', { lang }), create('a:t', {}, [text])]);
  // A field, so that each slide shows its own number; the text inside is just what stands there on
  // the layout.
  if (type === 'sldNum') {
    const field = { id: newGuid(), type: 'slidenum' };
    return [
      create('a:p', {}, [create('a:fld', field, [create('a:rPr', { lang }), create('a:t', {}, ['‹#›'])])]),
    ];
  }
  // Date and footer stay empty but keep the language for text typed later.
  if (type === 'dt' || type === 'ftr') return [create('a:p', {}, [create('a:endParaRPr', { lang })])];
  const prompt = prompts[type ?? ''];
  if (prompt !== undefined) return [create('a:p', {}, [run(prompt)])];
  // One paragraph per level, with lvl counted from 0 to 4.
  return levelPrompts.map((text, lvl) => create('a:p', {}, [create('a:pPr', { lvl }), run(text)]));
}
