// Writes the text of a diagram's shape: its items' paragraphs with the sizes, bullets and alignment of the layout.
import { attrIfAny, child, childElements, type XmlNode } from '#core/xml/node.ts';
import type { PresentationNode } from '#smartart/definition/walk.ts';
import { element } from '#smartart/model/element.ts';
import {
  bulletIndent,
  isFromRight,
  type Margins,
  ownBody,
  paragraphSize,
  type ShapeParagraph,
  shapeParagraphs,
} from '#smartart/text-fit/shape-text.ts';
import { readableEquation } from '#text/reading/written-out.ts';
import { emuPerPoint } from '#types/units.ts';

/**
 * Stands in for a shape without paragraphs, since a text body needs at least one. Its `endParaRPr`
 * gives `sized` a place to state the font size.
 */
const empty: ShapeParagraph = {
  paragraph: element('p', {}, [element('endParaRPr')]),
  level: 0,
  bulletSteps: 0,
};

/** The `txBody` of a shape at a font size in points. */
export function textBody(node: PresentationNode, font: number, margins: Margins): XmlNode {
  const written = shapeParagraphs(node);
  const paragraphs = written.length > 0 ? written : [empty];
  const hasBullets = paragraphs.some(each => each.bulletSteps > 0);
  const { parameters } = node;
  // One bulleted paragraph is enough to move the whole text to the top by default. Without bullets
  // it stands in the middle, and the layout's `mid` is written as `ctr`.
  const anchor = hasBullets
    ? (parameters.txAnchorVertCh ?? parameters.txAnchorVert ?? 't')
    : (parameters.txAnchorVert ?? 'mid');
  const inset = (points: number) => Math.round(points * emuPerPoint);
  // What the item's own body states is spread last, so it wins over the margins and anchor worked
  // out here.
  const body = element(
    'bodyPr',
    {
      spcFirstLastPara: 0,
      vert: 'horz',
      wrap: 'square',
      lIns: inset(margins.l),
      tIns: inset(margins.t),
      rIns: inset(margins.r),
      bIns: inset(margins.b),
      numCol: 1,
      anchor: anchor === 'mid' ? 'ctr' : anchor,
      anchorCtr: 0,
      ...ownBody(node)?.attributes,
    },
    [element('noAutofit')],
  );
  return element('txBody', {}, [
    body,
    element('lstStyle'),
    ...paragraphs.map(each => paragraphOf(each, font, alignment(node, each, hasBullets))),
  ]);
}

/**
 * A paragraph without a bullet still aligns like the bulleted ones if it shares the shape with
 * them. Only a shape without bullets is centered by default.
 */
function alignment({ parameters }: PresentationNode, each: ShapeParagraph, hasBullets: boolean): string {
  if (each.bulletSteps) return parameters.shpTxLTRAlignCh ?? 'l';
  const align = hasBullets ? (parameters.shpTxLTRAlignCh ?? 'l') : (parameters.parTxLTRAlign ?? 'ctr');
  return align;
}

function paragraphOf(each: ShapeParagraph, font: number, align: string): XmlNode {
  const { paragraph, bulletSteps } = each;
  const size = paragraphSize(each, font);
  const own = child(paragraph, 'pPr');
  // The indent is negative, so the bullet hangs one step before its text: at two steps of 200000
  // the text starts at 400000 and the bullet at 200000. For text from the right, `marL` stays 0
  // and `marR` takes the margin.
  const step = bulletSteps ? Math.round(bulletIndent(size) * emuPerPoint) : 0;
  const side = isFromRight(paragraph) ? 'marR' : 'marL';
  // Percentages are stored in thousandths, so 90 becomes 90000. Spacing that the paragraph states
  // itself is kept whole.
  const spacing = (name: string, percent: number) =>
    child(own, name) ?? element(name, {}, [element('spcPct', { val: percent * 1000 })]);
  const isBulletStated = childElements(own).some(node => node.name.startsWith('bu'));
  const properties = element(
    'pPr',
    { algn: align, marL: 0, [side]: step * bulletSteps, indent: -step, ...own?.attributes },
    [
      spacing('lnSpc', 90),
      spacing('spcBef', 0),
      spacing('spcAft', bulletSteps ? 15 : 35),
      ...childElements(own).filter(node => !['lnSpc', 'spcBef', 'spcAft'].includes(node.name)),
      ...(isBulletStated ? [] : [bulletSteps ? element('buChar', { char: '•' }) : element('buNone')]),
    ],
  );
  // The old `pPr` is left out because `properties` already holds what it stated.
  const runs = paragraph.children.filter(node => node.name !== 'pPr').map(run => sized(run, size));
  return { ...paragraph, children: [properties, ...runs] };
}

/** A run with its size stated. Equations that other programs left in the data are text here. */
function sized(run: XmlNode, size: number): XmlNode {
  // The equation becomes a plain run, which goes through `sized` again to get its size.
  if (run.name === 'm') {
    const text = { ...element('#text'), text: readableEquation(run) };
    return sized(element('r', {}, [element('t', {}, [text])]), size);
  }
  // Sizes are in hundredths of a point: 12.5 becomes 1250. A size that a run or paragraph end
  // already has is kept.
  const stated = { sz: String(Math.round(size * 100)) };
  if (run.name === 'endParaRPr') return { ...run, attributes: { ...stated, ...run.attributes } };
  if (run.name !== 'r' && run.name !== 'fld' && run.name !== 'br') return run;
  const look = child(run, 'rPr') ?? element('rPr');
  if (attrIfAny(look, 'sz') !== undefined) return run;
  // `rPr` has to come first in a run, so it is taken out and put back before the rest.
  const others = run.children.filter(node => node.name !== 'rPr');
  return { ...run, children: [{ ...look, attributes: { ...look.attributes, ...stated } }, ...others] };
}
