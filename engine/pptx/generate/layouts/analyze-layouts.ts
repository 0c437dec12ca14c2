// What each layout of a template is for, and what its placeholders take.
import { attribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { identityOf, placeholderOf } from '#pptx/edit/shapes/edit-shape.ts';
import { designOf } from './design-of.ts';

export type PlaceholderRole = 'title' | 'subtitle' | 'footer' | 'date' | 'slideNumber' | 'image' | 'body';
export type LayoutRole =
  'cover' | 'section' | 'titleContent' | 'titleOnly' | 'twoContent' | 'closing' | 'blank' | 'other';

export interface LayoutPlaceholder {
  /** `body` where the layout names none. */
  readonly type: string;
  /** As the layout has them: a slide that says anything else doesn't find its place there. */
  readonly typeAttr?: string;
  readonly idxAttr?: string;
  readonly idx: number;
  readonly name: string;
  readonly role: PlaceholderRole;
  /** Its own place; without one it stands where the master has it. */
  readonly xEmu?: number;
  readonly yEmu?: number;
  readonly wEmu?: number;
  readonly hEmu?: number;
}

export interface AnalyzedLayout {
  /** Among the first master's layouts, as edits count them. */
  readonly index: number;
  readonly partPath: string;
  readonly name: string;
  readonly type?: string;
  readonly role: LayoutRole;
  readonly placeholders: readonly LayoutPlaceholder[];
  readonly titlePlaceholder?: LayoutPlaceholder;
  readonly subtitlePlaceholder?: LayoutPlaceholder;
  readonly bodyPlaceholders: readonly LayoutPlaceholder[];
  readonly imagePlaceholders: readonly LayoutPlaceholder[];
}

const roles: Readonly<Record<string, PlaceholderRole>> = {
  title: 'title',
  ctrTitle: 'title',
  subTitle: 'subtitle',
  ftr: 'footer',
  dt: 'date',
  sldNum: 'slideNumber',
  pic: 'image',
  clipArt: 'image',
  media: 'image',
};

const placeholderRole = (type: string): PlaceholderRole =>
  Object.hasOwn(roles, type) ? roles[type]! : 'body';

/** Words in the names of layouts, in the languages of most templates. */
const words = {
  closing: /\b(?:closing|thanks?|thank you|end|q ?& ?a|contact|schluss\w*|danke?|kontakt|ende)\b/,
  section: /\b(?:section|divider|chapter|abschnitt\w*|kapitel\w*|trenn\w*)\b/,
  cover: /\b(?:cover|title slide|titelfolie|deckblatt|opening)\b/,
  titleContent: /\b(?:title and (?:content|text)|titel und (?:inhalt|text))\b/,
  titleOnly: /\b(?:title only|nur titel)\b/,
  twoContent: /\b(?:two|2|comparison|compare|vergleich|zwei)\b/,
  blank: /\b(?:blank|empty|leer)\b/,
} as const;

const byType: Readonly<Record<string, LayoutRole>> = {
  title: 'cover',
  secHead: 'section',
  titleOnly: 'titleOnly',
  blank: 'blank',
  twoObj: 'twoContent',
  twoTxTwoObj: 'twoContent',
  twoColTx: 'twoContent',
  twoObjAndObj: 'twoContent',
  objAndTwoObj: 'twoContent',
};
const contentTypes = new Set(['obj', 'tx', 'objTx', 'txAndObj', 'objAndTx']);

const isCalled = (role: LayoutRole, name: string): boolean =>
  role !== 'other' && words[role].test(name.toLowerCase());

/** What programs themselves call a layout of that role. */
const usualTypes: Readonly<Partial<Record<LayoutRole, string>>> = {
  cover: 'title',
  section: 'secHead',
  titleContent: 'obj',
  titleOnly: 'titleOnly',
  twoContent: 'twoObj',
  blank: 'blank',
};

/**
 * Of several layouts that serve a role, the one that is called and marked so, whatever else stands on it; then one of
 * both, then the first. Text that runs downwards is nothing that anybody expects.
 */
export function layoutForRole(
  layouts: readonly AnalyzedLayout[],
  role: LayoutRole,
): AnalyzedLayout | undefined {
  const fit = ({ name, type = '' }: AnalyzedLayout) =>
    Number(isCalled(role, name)) * 2 + Number(type === usualTypes[role]) - Number(/^vert/.test(type)) * 4;
  return layouts
    .filter(layout => layout.role === role || fit(layout) === 3)
    .toSorted((one, other) => fit(other) - fit(one))[0];
}

/** The name goes before the type where it tells of a closing, section or cover slide. */
export function layoutRole(
  type: string | undefined,
  name: string,
  placeholders: readonly Pick<LayoutPlaceholder, 'type' | 'role'>[],
): LayoutRole {
  const says = (role: keyof typeof words) => isCalled(role, name);
  const hasTitle = placeholders.some(({ role }) => role === 'title');
  const bodies = placeholders.filter(({ role }) => role === 'body').length;
  if (says('closing')) return 'closing';
  if (says('section')) return 'section';
  if (placeholders.some(each => each.type === 'ctrTitle' || each.type === 'subTitle') || says('cover'))
    return 'cover';
  if (type !== undefined && Object.hasOwn(byType, type)) return byType[type]!;
  if (type !== undefined && contentTypes.has(type)) {
    if (bodies >= 2) return 'twoContent';
    if (hasTitle) return 'titleContent';
  }
  const told = (['titleOnly', 'twoContent', 'blank'] as const).find(says);
  if (told) return told;
  if (hasTitle) return bodies >= 2 ? 'twoContent' : bodies === 1 ? 'titleContent' : 'titleOnly';
  return bodies === 0 ? 'blank' : 'other';
}

/** A layout's placeholders in their order, also those within groups. */
export function parsePlaceholders(layoutXml: string): LayoutPlaceholder[] {
  const layout = layoutXml === '' ? undefined : parseElement(layoutXml);
  const tree = first(first(layout, 'cSld'), 'spTree');
  return (tree ? walk(tree, 'sp') : []).flatMap(shape => {
    const ph = placeholderOf(shape);
    if (ph === undefined) return [];
    const [typeAttr, idxAttr] = [attribute(ph, 'type'), attribute(ph, 'idx')];
    const type = typeAttr ?? 'body';
    return [
      {
        type,
        ...(typeAttr !== undefined && { typeAttr }),
        ...(idxAttr !== undefined && { idxAttr }),
        idx: Number.parseInt(idxAttr || '0', 10),
        name: attribute(identityOf(shape), 'name') ?? '',
        role: placeholderRole(type),
        ...ownPlace(shape),
      },
    ];
  });
}

function ownPlace(shape: LosslessNode): Pick<LayoutPlaceholder, 'xEmu' | 'yEmu' | 'wEmu' | 'hEmu'> {
  const transform = first(first(shape, 'spPr'), 'xfrm');
  const [offset, extent] = [first(transform, 'off'), first(transform, 'ext')];
  const read = (node: LosslessNode, name: string) => Number.parseInt(attribute(node, name) ?? '0', 10);
  return {
    ...(offset && { xEmu: read(offset, 'x'), yEmu: read(offset, 'y') }),
    ...(extent && { wEmu: read(extent, 'cx'), hEmu: read(extent, 'cy') }),
  };
}

/** The layouts of the first master. A damaged one has no placeholders. */
export function analyzeLayouts(builder: PptxBuilder): AnalyzedLayout[] {
  return (designOf(builder)?.layouts ?? []).map(({ partPath }, index) => {
    const xml = builder.getPartXml(partPath) ?? '';
    const root = xml === '' ? undefined : parseElement(xml);
    const type = attribute(root, 'type');
    const name = attribute(first(root, 'cSld'), 'name') ?? '';
    const placeholders = parsePlaceholders(xml);
    const of = (role: PlaceholderRole) => placeholders.filter(each => each.role === role);
    const [titlePlaceholder] = of('title');
    const [subtitlePlaceholder] = of('subtitle');
    return {
      index,
      partPath,
      name,
      ...(type !== undefined && { type }),
      role: layoutRole(type, name, placeholders),
      placeholders,
      ...(titlePlaceholder && { titlePlaceholder }),
      ...(subtitlePlaceholder && { subtitlePlaceholder }),
      bodyPlaceholders: of('body'),
      imagePlaceholders: of('image'),
    };
  });
}

/** What a key names: `title`, `subtitle`, `body`, a type, a type with its number (`body#13`), or a shape's name. */
export function matchPlaceholderKey(layout: AnalyzedLayout, key: string): LayoutPlaceholder | undefined {
  const { placeholders } = layout;
  const [, type, number] = /^([A-Za-z]+)#(\d+)$/.exec(key) ?? [];
  if (type !== undefined) return placeholders.find(each => each.type === type && each.idx === Number(number));
  if (key === 'title') return layout.titlePlaceholder;
  if (key === 'subtitle') return layout.subtitlePlaceholder;
  if (key === 'body') return layout.bodyPlaceholders[0];
  return placeholders.find(each => each.type === key) ?? placeholders.find(each => each.name === key);
}
