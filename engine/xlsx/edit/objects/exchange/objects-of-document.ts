// Pictures and shapes of a Word document as objects that worksheets take.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first, textContent, valueIn, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { keepsProportions } from '#shapes/format/object-parts.ts';
import { writeLocks } from '#shapes/format/write-identity.ts';
import { sheetMarkup } from '#shapes/hosts/word-markup.ts';
import type { WordSurroundings } from '#shapes/hosts/word-text.ts';
import { orientationOf } from '#shapes/place/group-transform.ts';
import { transformOf } from '#shapes/place/write-box.ts';
import type { Box } from '#types/scene.ts';
import { emuPerPoint } from '#types/units.ts';
import { isQuarterTurn } from '#xlsx/edit/objects/anchors/place-anchor.ts';
import { onItsSide } from '#xlsx/edit/objects/object-commands.ts';
import { equationsForDrawing, withOlderForm } from './carried-equations.ts';
import { renumbered } from './renumbered.ts';
import { anchorMarkup, packAnchors } from './sheet-drawing.ts';

/** As `packObjects` packs them; nothing for a document that holds text beside them, or what a sheet can't hold. */
export function objectsOfDocument(file: Uint8Array): Uint8Array | undefined {
  const source = new OfficePackage(file);
  const parts = new StagedParts(source);
  // The main part is found through the package's own relationship, so its name may differ from the
  // usual one.
  const main = parts.related('', 'officeDocument');
  const root = main ? first(parts.read(main)) : undefined;
  const body = first(root, 'body');
  if (!main || !root || !body) return undefined;
  const drawings: LosslessNode[] = [];
  // `gather` fills the list as it goes and may stop halfway, so the list counts only when it
  // returns true.
  if (!gather(body, drawings) || drawings.length === 0) return undefined;
  const around = { ...stylesOf(parts, main), levelOf: listLevels(parts, main) };
  const boxes = new Map<string, Box>();
  const anchors: string[] = [];
  let free = 1;
  for (const drawing of drawings) {
    // The frame is either `wp:inline` or `wp:anchor`; the object sits three levels below it, as
    // the first element of the graphic's data.
    const frame = elements(drawing)[0];
    const stored = first(first(first(frame, 'graphic'), 'graphicData'));
    const object = stored && cloneTree(stored);
    // Equations are changed while the tree still has Word's elements, with the document's usual
    // size for letters that state none. The clone keeps the document itself unchanged.
    if (object) equationsForDrawing(object, around.halfPoints);
    const described = first(frame, 'docPr');
    const name = attribute(described, 'name') ?? '';
    const markup = object && sheetMarkup(object, name, around);
    // One object that can't be taken over ends the attempt, so no partial set is returned.
    if (!frame || !markup) return undefined;
    const shape = parseElement(markup);
    // Documents may state the lock on the frame alone, so it is copied onto the shape.
    if (keepsProportions(frame)) writeLocks(shape, { noChangeAspect: true });
    const all = walk(shape, 'cNvPr');
    // The first id is that of the object itself and becomes the key of its box. A group with two
    // members takes 1 to 3, and the next object begins at 4.
    const id = String(renumbered([shape], free)[0]);
    free += all.length;
    setAttribute(all[0]!, 'descr', attribute(described, 'descr'));
    // The box is read from the plain shape, before the older form may wrap it in another element.
    boxes.set(id, boxOf(frame, shape));
    anchors.push(anchorMarkup(serialize(withOlderForm(shape))));
  }
  return packAnchors(source, parts, main, anchors, boxes);
}

/** Collects drawings in the form for newer programs; tells whether there is no other text. */
function gather(node: LosslessNode, drawings: LosslessNode[]): boolean {
  const name = localName(node);
  // The search stops at a drawing, so text inside shapes doesn't count as text beside them.
  if (name === 'drawing') {
    drawings.push(node);
    return true;
  }
  // Blanks are let through, since they say nothing a sheet would lose.
  if (name === 't') return textContent(node).trim() === '';
  // The fallback is a second form of the same content, and following it too could take an object
  // twice or find an older form that is refused.
  if (name === 'AlternateContent') {
    const choice = first(node, 'Choice');
    return choice === undefined || gather(choice, drawings);
  }
  // `pict` and `object` are refused outright, as is anything that holds them or other text.
  return name !== 'pict' && name !== 'object' && elements(node).every(each => gather(each, drawings));
}

/** What text takes from the document's styles. */
function stylesOf(parts: StagedParts, main: string): Pick<WordSurroundings, 'halfPoints' | 'styles'> {
  const part = parts.related(main, 'styles');
  const root = part ? first(parts.read(part)) : undefined;
  const all = elements(root, 'style');
  const usual = all.find(
    each => attribute(each, 'default') === '1' && attribute(each, 'type') === 'paragraph',
  );
  const defaults = elements(first(root, 'docDefaults'));
  // The nearest style comes first and the document's defaults last, so a style based on the usual
  // one gives itself, the usual one, then the defaults. An id that no style has leaves the
  // defaults alone.
  const styles = (id: string | undefined): readonly LosslessNode[] => {
    const chain = new Set<LosslessNode>();
    let style = id === undefined ? usual : all.find(each => attribute(each, 'styleId') === id);
    // The set keeps the order and also ends a chain of styles that are based on each other in a
    // circle.
    while (style && !chain.has(style)) {
      chain.add(style);
      const below = valueIn(style, 'basedOn');
      style = all.find(each => attribute(each, 'styleId') === below);
    }
    return [...chain, ...defaults];
  };
  const sizes = [first(usual, 'rPr'), ...defaults.map(each => first(each, 'rPr'))];
  // A missing size becomes NaN and is passed over like 0. Without any, 20 half points apply, which
  // is 10 points.
  const halfPoints = sizes.map(look => Number(attribute(first(look, 'sz'), 'val'))).find(Boolean) ?? 20;
  return { halfPoints, styles };
}

/** How the levels of a document's lists count. */
function listLevels(parts: StagedParts, main: string): WordSurroundings['levelOf'] {
  const part = parts.related(main, 'numbering');
  const root = part ? first(parts.read(part)) : undefined;
  // A list points to an abstract definition that holds its levels, so a lookup takes two steps;
  // the list's own overrides are considered on top.
  return (list, level) => {
    if (!root) return undefined;
    const num = elements(root, 'num').find(each => attribute(each, 'numId') === list);
    const id = valueIn(num, 'abstractNumId');
    const levels = elements(root, 'abstractNum').find(each => attribute(each, 'abstractNumId') === id);
    const isAsked = (each: LosslessNode) => attribute(each, 'ilvl') === level;
    const changed = num && elements(num, 'lvlOverride').find(isAsked);
    // A level redefined in the override replaces the abstract one as a whole.
    const own = first(changed, 'lvl') ?? (levels && elements(levels, 'lvl').find(isAsked));
    const format = valueIn(own, 'numFmt');
    // An override may change the start alone, so it is asked first, then the level's own start,
    // and 1 applies when neither is given.
    const start = Number(valueIn(changed, 'startOverride') ?? valueIn(own, 'start') ?? 1);
    return format === undefined ? undefined : { format, start };
  };
}

function boxOf(frame: LosslessNode, shape: LosslessNode): Box {
  const points = (node: LosslessNode | undefined, name: string) =>
    (Number(attribute(node, name)) || 0) / emuPerPoint;
  // A position given as an alignment has no offset; its empty text counts as 0.
  const offset = (side: string) =>
    Number(textContent(walk(first(frame, side) ?? frame, 'posOffset')[0] ?? '')) / emuPerPoint || 0;
  // An inline frame stands where the text puts it and has no position to read.
  const isInline = localName(frame) === 'inline';
  const extent = first(frame, 'extent');
  const box = {
    x: isInline ? 0 : offset('positionH'),
    y: isInline ? 0 : offset('positionV'),
    width: points(extent, 'cx'),
    height: points(extent, 'cy'),
  };
  // The extent is that of the upright frame, but worksheets keep what a shape on its side covers,
  // so 100 by 20 becomes 20 by 100.
  return isQuarterTurn(orientationOf(transformOf(shape)).rotation) ? onItsSide(box) : box;
}
