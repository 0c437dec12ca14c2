// Puts children into DrawingML elements where the schema wants them.
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, withoutPrefix } from '#core/lossless/node.ts';

/**
 * Splits at any white space, so a list may run over several lines of a template; the trim keeps an
 * empty first entry out.
 */
const words = (text: string): readonly string[] => text.trim().split(/\s+/);

/**
 * Joined by bars and without spaces, so that `words` leaves it as one entry: all fills share one
 * rank and replace each other.
 */
const fills = 'noFill|solidFill|gradFill|blipFill|pattFill|grpFill';
const effects = 'effectLst|effectDag';
/**
 * The index of an entry is its rank: `ln` has 0, the fills 1, the effects 2, `highlight` 3, and so
 * on to `latin` with 6.
 */
const runProperties =
  words(`ln ${fills} ${effects} highlight uLnTx|uLn uFillTx|uFill latin ea cs sym hlinkClick
  hlinkMouseOver rtl extLst`);
const paragraphProperties = words(`lnSpc spcBef spcAft buClrTx|buClr buSzTx|buSzPct|buSzPts buFontTx|buFont
  buNone|buAutoNum|buChar|buBlip tabLst defRPr extLst`);
/**
 * Narrower than `fills`, as a line can't be filled with a picture or with the fill of its group.
 */
const line = words(
  `noFill|solidFill|gradFill|pattFill prstDash|custDash round|bevel|miter headEnd tailEnd extLst`,
);
/**
 * One list serves all kinds of objects, since each has just one of the names in the middle entry.
 */
const nonVisual = words('cNvPr cNvSpPr|cNvPicPr|cNvGrpSpPr|cNvCxnSpPr|cNvGraphicFramePr nvPr');

/**
 * An inline drawing uses only some of these; as only the relative order counts, it can share the
 * list with an anchored one.
 */
const placed =
  words(`simplePos positionH positionV extent effectExtent wrapNone|wrapSquare|wrapTight|wrapThrough|wrapTopAndBottom
  docPr cNvGraphicFramePr graphic sizeRelH sizeRelV`);

/** Children in the schema's order; of those joined by a bar an element holds only one. */
const orders: Readonly<Record<string, readonly string[]>> = {
  sp: words('nvSpPr spPr style txBody extLst'),
  wsp: words('cNvPr cNvSpPr|cNvCnPr spPr style extLst txbx|linkedTxbx bodyPr'),
  anchor: placed,
  inline: placed,
  pic: words('nvPicPr blipFill spPr style extLst'),
  cxnSp: words('nvCxnSpPr spPr style extLst'),
  graphicFrame: words('nvGraphicFramePr xfrm graphic extLst'),
  nvSpPr: nonVisual,
  nvPicPr: nonVisual,
  nvGrpSpPr: nonVisual,
  nvCxnSpPr: nonVisual,
  nvGraphicFramePr: nonVisual,
  cNvPr: words('hlinkClick hlinkHover extLst'),
  docPr: words('hlinkClick hlinkHover extLst'),
  cNvCnPr: words('cxnSpLocks extLst'),
  cNvSpPr: words('spLocks extLst'),
  cNvPicPr: words('picLocks extLst'),
  cNvGrpSpPr: words('grpSpLocks extLst'),
  cNvGraphicFramePr: words('graphicFrameLocks extLst'),
  cNvCxnSpPr: words('cxnSpLocks stCxn endCxn extLst'),
  spPr: words(`xfrm custGeom|prstGeom ${fills} ln ${effects} scene3d sp3d extLst`),
  grpSpPr: words(`xfrm ${fills} ${effects} scene3d extLst`),
  bgPr: words(`${fills} ${effects} extLst`),
  xfrm: words('off ext chOff chExt'),
  ln: line,
  effectLst: words('blur fillOverlay glow innerShdw outerShdw prstShdw reflection softEdge'),
  style: words('lnRef fillRef effectRef fontRef'),
  txBody: words('bodyPr lstStyle p'),
  bodyPr: words('prstTxWarp noAutofit|normAutofit|spAutoFit scene3d sp3d|flatTx extLst'),
  blipFill: words('blip srcRect tile|stretch'),
  p: words('pPr r|br|fld|m|AlternateContent endParaRPr'),
  r: words('rPr t'),
  fld: words('rPr pPr t'),
  tblPr: words(`${fills} ${effects} tableStyle|tableStyleId extLst`),
  tcPr: words(`lnL lnR lnT lnB lnTlToBr lnBlToTr cell3D ${fills} headers extLst`),
};

/**
 * Goes by the local name, so the prefix doesn't matter. An element that isn't known gets an empty
 * order: its children all rank -1, and `setChild` then replaces by name or appends.
 */
function orderOf(parent: LosslessNode): readonly string[] {
  const name = localName(parent);
  if (name === 'rPr' || name === 'defRPr' || name === 'endParaRPr') return runProperties;
  if (name === 'pPr' || /^lvl\dpPr$/.test(name) || name === 'defPPr') return paragraphProperties;
  if (/^ln(?:[LRTB]|TlToBr|BlToTr)$/.test(name) || name === 'uLn') return line;
  return orders[name] ?? [];
}

/**
 * Gives -1 for a name that the order lacks; callers must check for it before they compare ranks.
 */
const rankIn = (order: readonly string[], name: string) =>
  order.findIndex(each => each === name || each.split('|').includes(name));

/**
 * Has an element hold a child, in the place of the one of its name or of those that exclude it, or else where the
 * schema wants it.
 */
export function setChild(parent: LosslessNode, child: LosslessNode): void {
  const order = orderOf(parent);
  const rank = rankIn(order, localName(child));
  const rankOf = (each: LosslessNode | string) =>
    typeof each === 'string' ? -1 : rankIn(order, localName(each));
  // Without the check of the rank, two children that the order doesn't know would both have -1 and
  // count as the same.
  const isSame = (each: LosslessNode | string) =>
    typeof each !== 'string' &&
    (localName(each) === localName(child) || (rank >= 0 && rankOf(each) === rank));
  const old = parent.children.findIndex(isSame);
  // For a child of unknown rank, every known sibling would seem to come later; the check sends it
  // to the end instead.
  const later = parent.children.findIndex(each => rank >= 0 && rankOf(each) > rank);
  const at = old >= 0 ? old : later >= 0 ? later : parent.children.length;
  // Keeps the first match and drops further ones. These all stand behind it, so `at` still holds
  // in the shortened list. It also means that children which may repeat, such as the runs of a
  // paragraph, can't be added this way.
  const rest = parent.children.filter((each, index) => index === old || !isSame(each));
  opened(parent).children = rest;
  // In run properties with `ln`, `solidFill` and `latin`, a `gradFill` has rank 1 and takes the
  // place of `solidFill` at index 1. A `highlight` has rank 3 and no match, so it goes in at index
  // 2, before `latin` with rank 6.
  parent.children.splice(at, old >= 0 ? 1 : 0, child);
}

/** Takes out the children of these names, and those that exclude them. */
export function removeChildren(parent: LosslessNode, ...names: readonly string[]): void {
  const order = orderOf(parent);
  // Taking out `solidFill` from run properties thus takes a `gradFill` or `noFill` as well. Ranks
  // of -1 are left out, or one unknown name would remove every unknown child.
  const ranks = new Set(names.map(name => rankIn(order, name)).filter(rank => rank >= 0));
  parent.children = parent.children.filter(each => {
    if (typeof each === 'string') return true;
    return !names.includes(localName(each)) && !ranks.has(rankIn(order, localName(each)));
  });
}

/** The child of that name, made where the schema wants it when there is none. */
export function ensureChild(parent: LosslessNode, name: string): LosslessNode {
  // The search ignores the prefix, while `create` below needs the full name.
  const found = first(parent, withoutPrefix(name));
  if (found !== undefined) return found;
  const made = create(name);
  // Where an element that excludes this one is present, it is replaced along with its content.
  setChild(parent, made);
  return made;
}

/** Whether an element holds neither children nor attributes. */
export function isBlank(node: LosslessNode): boolean {
  // The opening tag may hold nothing but its name; a namespace declaration counts as an attribute
  // too.
  return elements(node).length === 0 && /^<[^\s/>]+\s*\/?>$/.test(node.open);
}

/** Sets an element's children; one without any is written as an empty element. */
export function withChildren(name: string, children: readonly (LosslessNode | undefined)[]): LosslessNode {
  // Children stay in the order given and aren't sorted by `orders`, so the caller has to pass them
  // as the schema wants them. Undefined ones are left out, which lets callers list optional
  // children in place.
  return create(
    name,
    {},
    children.filter(each => each !== undefined),
  );
}
