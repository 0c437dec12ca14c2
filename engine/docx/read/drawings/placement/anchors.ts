// Where a floating drawing stands, as its anchor says it.
import { attr, attrIfAny, child, children, numberAttr, textContent, type XmlNode } from '#core/xml/node.ts';
import { type AnchorShare, inLinePlacement, type Placement, type RelativeSize } from '#docx/model/drawing.ts';
import { isOff } from '#docx/read/markup.ts';
import { emuPerPoint } from '#types/units.ts';
import { anchorWrapGeometry } from './wraps.ts';

/**
 * Converts an attribute from EMU to points; a missing one counts as 0.
 */
export const emu = (node: XmlNode | undefined, name: string): number =>
  numberAttr(node, name, 0) / emuPerPoint;

type Maybe = XmlNode | undefined;
type PositionName = 'positionH' | 'positionV';

/** The element's own position, else the one that its alternate content falls back to. */
function anchorPosition<N>(
  positioning: N | undefined,
  name: PositionName,
  named: (node: N, key: string) => readonly N[],
): N | undefined {
  // Children are looked up through the callback, so the search itself doesn't depend on the node
  // type. Only the Fallback branch is searched here: a Choice holds the percentage form, which
  // percentAnchorOffset reads.
  if (positioning === undefined) return undefined;
  const own = named(positioning, name)[0];
  if (own) return own;
  for (const alternate of named(positioning, 'AlternateContent')) {
    const fallback = named(alternate, 'Fallback')[0];
    const found = fallback && named(fallback, name)[0];
    if (found) return found;
  }
  return undefined;
}

/** A position in percent of the page or its margin box; other references keep the offset that was saved. */
export function percentAnchorOffset(positioning: Maybe, name: PositionName): AnchorShare | undefined {
  const percent = name === 'positionH' ? 'pctPosHOffset' : 'pctPosVOffset';
  const choices = children(positioning, 'AlternateContent').flatMap(each => children(each, 'Choice'));
  // The element's own position comes first, then those in the choices; the first that really has a
  // percentage is taken, so a plain offset doesn't hide a later one.
  const position = [positioning, ...choices]
    .map(each => child(each, name))
    .find(each => child(each, percent));
  const from = attr(position, 'relativeFrom');
  const share = shareOf(child(position, percent));
  return share !== undefined && (from === 'page' || from === 'margin') ? { from, share } : undefined;
}

/**
 * Percentages are stored in thousandths of a percent, so 100000 is the whole and 25000 gives 0.25.
 * Empty text must be ruled out by itself, because Number('') is 0 and would pass as a share.
 */
function shareOf(node: Maybe): number | undefined {
  const text = textContent(node).trim();
  const value = Number(text) / 100000;
  return text !== '' && Number.isFinite(value) ? value : undefined;
}

const anchorAligns = new Set(['left', 'center', 'right', 'inside', 'outside', 'top', 'bottom']);

export interface AnchorAlignment {
  readonly horizontalAlign?: string;
  readonly verticalAlign?: string;
}

/** The alignment that the two position elements of a drawing ask for. */
export function anchorAlignment(horizontal: Maybe, vertical: Maybe): AnchorAlignment {
  // An unknown word gives undefined, and the saved offset is then all that places the drawing on
  // that axis.
  const aligned = (node: Maybe) => {
    const value = textContent(child(node, 'align')).trim();
    return anchorAligns.has(value) ? value : undefined;
  };
  return alignments(aligned(horizontal), aligned(vertical));
}

const HORIZONTAL = new Set(['left', 'center', 'right', 'inside', 'outside']);
const VERTICAL = new Set(['top', 'center', 'bottom', 'inside', 'outside']);

/** The same of an older shape, from its style. */
export function vmlAnchorAlignment(styles: ReadonlyMap<string, string>): AnchorAlignment {
  // Style values are lowercased before the comparison, unlike the text of align elements, which
  // must match exactly.
  const value = (name: string, known: ReadonlySet<string>) => {
    const text = styles.get(`mso-position-${name}`)?.trim().toLowerCase();
    return text !== undefined && known.has(text) ? text : undefined;
  };
  return alignments(value('horizontal', HORIZONTAL), value('vertical', VERTICAL));
}

/**
 * Leaves out the axis that has no alignment, so the result can be spread into a placement without
 * undefined keys.
 */
function alignments(horizontal: string | undefined, vertical: string | undefined): AnchorAlignment {
  return {
    ...(horizontal && { horizontalAlign: horizontal }),
    ...(vertical && { verticalAlign: vertical }),
  };
}

/** Sizes in percent of a reference; 0 keeps the size that was saved. */
export function relativeAnchorSize(positioning: Maybe): RelativeSize | undefined {
  // A missing percentage is treated like 0, and a negative one is dropped as well. Without a named
  // reference the share is of the page.
  const axis = (name: string, percent: string): AnchorShare | undefined => {
    const node = child(positioning, name);
    const share = shareOf(child(node, percent)) ?? 0;
    return share > 0 ? { from: attr(node, 'relativeFrom', 'page'), share } : undefined;
  };
  const width = axis('sizeRelH', 'pctWidth');
  const height = axis('sizeRelV', 'pctHeight');
  return width || height ? { ...(width && { width }), ...(height && { height }) } : undefined;
}

const WRAPS = {
  wrapSquare: 'square',
  wrapTight: 'tight',
  wrapThrough: 'through',
  wrapTopAndBottom: 'topAndBottom',
} as const;

/** The place of a drawing from its `anchor` or `inline` element. */
export function placementOf(positioning: XmlNode): Placement {
  // Drawings in the line have no position of their own and share one constant placement.
  if (positioning.name !== 'anchor') return inLinePlacement;
  const parsed = (node: XmlNode, key: string) => children(node, key);
  const horizontal = anchorPosition(positioning, 'positionH', parsed);
  const vertical = anchorPosition(positioning, 'positionV', parsed);
  // An anchor has simplePos both as an attribute and as a child element: the attribute is the
  // switch, the child holds the point. With the switch off, the child is ignored.
  const simple = isSet(positioning, 'simplePos') ? child(positioning, 'simplePos') : undefined;
  // Text that is missing or isn't a number gives 0, so NaN never reaches the layout.
  const offset = (node: Maybe) => (Number(textContent(child(node, 'posOffset')).trim()) || 0) / emuPerPoint;
  const xShare = percentAnchorOffset(positioning, 'positionH');
  const yShare = percentAnchorOffset(positioning, 'positionV');
  const relativeSize = relativeAnchorSize(positioning);
  const names = Object.keys(WRAPS) as (keyof typeof WRAPS)[];
  // The order of the table decides, not that of the document, if an anchor should hold more than
  // one wrap element.
  const wrap = names.find(name => child(positioning, name));
  // A simple position is measured from the page and takes no alignment. Otherwise the references
  // default to column and paragraph. Without a wrap element the wrap is none, and the flags are
  // stored only where they differ from the usual case.
  return {
    x: simple ? emu(simple, 'x') : offset(horizontal),
    y: simple ? emu(simple, 'y') : offset(vertical),
    horizontalFrom: simple ? 'page' : attr(horizontal, 'relativeFrom', 'column'),
    verticalFrom: simple ? 'page' : attr(vertical, 'relativeFrom', 'paragraph'),
    ...(!simple && anchorAlignment(horizontal, vertical)),
    ...(xShare && { xShare }),
    ...(yShare && { yShare }),
    ...(relativeSize && { relativeSize }),
    wrap: wrap ? WRAPS[wrap] : 'none',
    ...anchorWrapGeometry(positioning),
    ...(isSet(positioning, 'behindDoc') && { behindText: true }),
    ...(isUnset(positioning, 'layoutInCell') && { layoutInCell: false }),
    ...(isUnset(positioning, 'allowOverlap') && { allowOverlap: false }),
    relativeHeight: numberAttr(positioning, 'relativeHeight', 0),
  };
}

/**
 * A missing attribute counts as not set; any value that isn't a form of off counts as set.
 */
function isSet(node: XmlNode, name: string): boolean {
  const value = attrIfAny(node, name);
  return value !== undefined && !isOff(value);
}

const isUnset = (node: XmlNode, name: string) => isOff(attrIfAny(node, name));
