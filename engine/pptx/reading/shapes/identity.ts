// Who a shape is: its id, name and texts for screen readers, its locks, and what kind of placeholder it is.
import {
  attr,
  attrIfAny,
  booleanAttr,
  child,
  children,
  descendants,
  numberAttr,
  type XmlNode,
} from '#core/xml/node.ts';
import { type BlackWhiteMode, blackWhiteModes } from '#pptx/deck-model/black-white.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { readPictureRoom } from '#shapes/format/picture-room.ts';
import { readTranslationOverflow } from './translation-overflow.ts';

/**
 * One name for each kind of element a slide can hold. A kind missing here has no wrapper for
 * nonVisual, so its id falls back to 0 and its locks and placeholder go unread.
 */
const wrappers = ['nvSpPr', 'nvPicPr', 'nvGrpSpPr', 'nvGraphicFramePr', 'nvCxnSpPr', 'nvContentPartPr'];

/** The non-visual properties of a shape element, whatever its kind. */
export function nonVisual(shape: XmlNode): XmlNode | undefined {
  // Looks at direct children only, so the wrapper of a group is found and not that of a shape
  // inside the group.
  return shape.children.find(each => wrappers.includes(each.name));
}

export type Identity = Pick<
  SlideShape,
  | 'id'
  | 'name'
  | 'hidden'
  | 'descr'
  | 'title'
  | 'decorative'
  | 'promotedFrom'
  | 'translatedLength'
  | 'locks'
  | 'creationId'
  | 'blackWhiteMode'
  | 'pictureRoom'
>;

/**
 * Collects the facts from three places: the wrapper's `cNvPr` with its extensions, the wrapper's
 * locks, and the shape properties. Optional facts are left out as keys rather than set to
 * undefined.
 */
export function readIdentity(shape: XmlNode): Identity {
  const wrapper = nonVisual(shape);
  const properties = child(wrapper, 'cNvPr');
  const extensions = children(child(properties, 'extLst'), 'ext');
  // An empty `descr` is kept, unlike an empty title, so a text that is present but blank stays
  // distinct from none at all.
  const descr = attrIfAny(properties, 'descr');
  const title = attrIfAny(properties, 'title');
  // Searched at any depth below the extension list; the first one found counts.
  const creationId = attrIfAny(descendants(child(properties, 'extLst'), 'creationId')[0], 'id');
  const promotedFrom = readPromotion(extensions);
  const translatedLength = readTranslationOverflow(extensions);
  const locks = readLocks(wrapper);
  const pictureRoom = readPictureRoom(properties);
  // Groups keep their properties in `grpSpPr`. An element with neither has no mode.
  const blackWhiteMode = readBlackWhiteMode(child(shape, 'spPr') ?? child(shape, 'grpSpPr'));
  return {
    id: numberAttr(properties, 'id', 0),
    name: attr(properties, 'name'),
    hidden: booleanAttr(properties, 'hidden') ?? false,
    ...(descr !== undefined && { descr }),
    ...(title && { title }),
    decorative: extensions.some(each => booleanAttr(child(each, 'decorative'), 'val') === true),
    ...(creationId && { creationId }),
    ...(promotedFrom && { promotedFrom }),
    ...(translatedLength && { translatedLength }),
    ...(locks && { locks }),
    ...(blackWhiteMode && { blackWhiteMode }),
    ...(pictureRoom && { pictureRoom }),
  };
}

/** Most programs write down that they leave it to others. */
function readBlackWhiteMode(properties: XmlNode | undefined): BlackWhiteMode | undefined {
  // Looking the value up in the known modes narrows its type and turns an unknown one into
  // undefined.
  const mode = blackWhiteModes.find(each => each === attrIfAny(properties, 'bwMode'));
  return mode === 'auto' ? undefined : mode;
}

/**
 * Must stay in capitals, since readPromotion raises the file's value to capitals before comparing.
 */
const promotionUri = '{3F9C0B7E-5D21-4A8E-B6C4-0E7F2D9A41C3}';

function readPromotion(extensions: readonly XmlNode[]): SlideShape['promotedFrom'] {
  for (const extension of extensions) {
    if (attr(extension, 'uri').toUpperCase() !== promotionUri) continue;
    const marker = child(extension, 'promotedFrom');
    const [layer, shapeId] = [attr(marker, 'layer'), attr(marker, 'spid')];
    // Both parts have to hold: layer `layout` with spid `12` counts, while an empty spid or layer
    // `slide` does not, and the search goes on with the next extension.
    if ((layer === 'layout' || layer === 'master') && /^\d+$/.test(shapeId)) return { layer, shapeId };
  }
  return undefined;
}

function readLocks(wrapper: XmlNode | undefined): SlideShape['locks'] {
  // The holder is named after the kind of shape, such as `cNvSpPr` or `cNvPicPr`; `cNvPr` itself
  // carries no locks.
  const holder = wrapper?.children.find(each => /^cNv\w+Pr$/.test(each.name) && each.name !== 'cNvPr');
  // The name of the lock element also varies, as in `spLocks` or `picLocks`, so only its ending is
  // compared.
  const element = holder?.children.find(each => each.name.endsWith('Locks'));
  if (element === undefined) return undefined;
  const locked = (name: string) => booleanAttr(element, name) === true;
  const locks = {
    ...(locked('noChangeAspect') && { aspect: true as const }),
    ...(locked('noMove') && { move: true as const }),
    ...(locked('noResize') && { resize: true as const }),
    ...(locked('noRot') && { turn: true as const }),
    ...(locked('noGrp') && { group: true as const }),
    ...(locked('noSelect') && { select: true as const }),
    ...(locked('noTextEdit') && { text: true as const }),
  };
  // Locks that are all absent or off count as none: `noMove="0"` alone gives undefined,
  // `noGrp="1"` gives `{ group: true }`.
  return Object.keys(locks).length > 0 ? locks : undefined;
}

/** A shape's place in the layout it belongs to. */
export interface PlaceholderInfo {
  /** As the file has it: `title`, `ctrTitle`, `body`, `obj` … */
  readonly type: string;
  /**
   * 0 where the file gives no index.
   */
  readonly idx: number;
  readonly customPrompt: boolean;
  /**
   * Present only for upright text; a horizontal placeholder has no such key.
   */
  readonly orientation?: 'vert';
  /**
   * Missing for full size and for values other than these two.
   */
  readonly size?: 'half' | 'quarter';
}

/** What placeholder a shape is; nothing when it is none. */
export function readPlaceholder(shape: XmlNode): PlaceholderInfo | undefined {
  const element = child(child(nonVisual(shape), 'nvPr'), 'ph');
  if (element === undefined) return undefined;
  const size = attrIfAny(element, 'sz');
  // A bare `ph` without attributes is still a placeholder: type `obj`, index 0, no prompt of its
  // own.
  return {
    type: attr(element, 'type', 'obj'),
    idx: numberAttr(element, 'idx', 0),
    customPrompt: booleanAttr(element, 'hasCustomPrompt') ?? false,
    ...(attrIfAny(element, 'orient') === 'vert' && { orientation: 'vert' }),
    ...((size === 'half' || size === 'quarter') && { size }),
  };
}

const typeNames: Readonly<Record<string, string>> = {
  title: 'TITLE',
  ctrTitle: 'CENTER_TITLE',
  subTitle: 'SUBTITLE',
  body: 'BODY',
  obj: 'OBJECT',
  pic: 'PICTURE',
  clipArt: 'CLIP_ART',
  media: 'MEDIA_CLIP',
  tbl: 'TABLE',
  chart: 'CHART',
  dgm: 'ORG_CHART',
  dt: 'DATE',
  ftr: 'FOOTER',
  hdr: 'HEADER',
  sldNum: 'SLIDE_NUMBER',
  sldImg: 'SLIDE_IMAGE',
};

/** The placeholder's type as records name it. */
export function placeholderTypeName(type: string): string {
  // A type without an entry is put in capitals, so `foo` becomes `FOO`.
  return typeNames[type] ?? type.toUpperCase();
}
