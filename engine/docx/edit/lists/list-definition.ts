// The definition behind a list: its levels, as a person may change them.

import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, valueIn } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { attr, child, children } from '#core/xml/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import type { ListLevel } from '#docx/model/new-content.ts';
import { valOf } from '#docx/read/markup.ts';

/** `root` is that of the numbering part. A list that takes its levels from a list style has them there. */
export function definitionOf(
  { model }: WordEditingDocument,
  root: LosslessNode,
  numId: string,
): LosslessNode | undefined {
  // Two lookups are needed because a `num` holds no levels of its own here: it names an
  // `abstractNum` by `abstractNumId`, and the levels are read from that one.
  const of = (id: string | undefined) => {
    const num = elements(root, 'num').find(each => attribute(each, 'numId') === id);
    const abstractId = valueIn(num, 'abstractNumId');
    return elements(root, 'abstractNum').find(each => attribute(each, 'abstractNumId') === abstractId);
  };
  const styles = children(stylesOf(model).root, 'style');
  let definition = of(numId);
  // A ring of links would never end.
  for (let links = 0; links < 4; links++) {
    const link = valueIn(definition, 'numStyleLink');
    // A definition with levels of its own wins, even if it also names a list style. Without a
    // link, or without a definition at all, there is nothing further to follow.
    if (!link || !definition || first(definition, 'lvl')) break;
    const style = styles.find(each => attr(each, 'styleId') === link);
    // The link is followed through the styles part: the named style's `numPr` gives a `numId`,
    // which leads back into the numbering part to another definition.
    const linked = of(valOf(child(child(style, 'pPr'), 'numPr'), 'numId'));
    // A link that leads nowhere keeps the definition found so far. As that one has no levels,
    // `listLevels` then gives an empty array, not undefined.
    if (!linked) break;
    definition = linked;
  }
  return definition;
}

/** The levels of a list, outermost first; nothing where the document doesn't define it. */
export function listLevels(document: WordEditingDocument, numId: string): readonly ListLevel[] | undefined {
  const { model, package: source } = document;
  const part = source.related(model.part, 'numbering');
  if (!part || !source.has(part)) return undefined;
  // The numbering root is the first node of the stored tree, and `definitionOf` expects that root.
  const definition = definitionOf(document, first(storedTree(source, part))!, numId);
  return definition && elements(definition, 'lvl').map(readLevel);
}

/**
 * Lengths come out in points. What the markup leaves unsaid gets a default (decimal, no text,
 * start 0, left aligned), while font, suffix, style and picture are left out as keys, so callers
 * can test whether they are there. A first-line indent counts as a negative hanging one:
 * `firstLine` 200 gives `hanging` -10.
 */
export function readLevel(level: LosslessNode): ListLevel {
  const indent = first(first(level, 'pPr'), 'ind');
  // The file stores indents in twentieths of a point, so 720 becomes 36. A missing attribute
  // counts as 0, which lets `hanging` and `firstLine` be subtracted without a check.
  const points = (name: string) => Number(attribute(indent, name) ?? 0) / 20;
  const font = attribute(first(first(level, 'rPr'), 'rFonts'), 'ascii');
  const align = valueIn(level, 'lvlJc');
  const behind = valueIn(level, 'suff');
  const style = valueIn(level, 'pStyle');
  const picture = valueIn(level, 'lvlPicBulletId');
  return {
    format: valueIn(level, 'numFmt') ?? 'decimal',
    text: valueIn(level, 'lvlText') ?? '',
    start: Number(valueIn(level, 'start') ?? 0),
    left: attribute(indent, 'left') === undefined ? points('start') : points('left'),
    hanging: points('hanging') - points('firstLine'),
    align: align === 'center' ? 'center' : align === 'right' || align === 'end' ? 'right' : 'left',
    ...(font && { font }),
    ...((behind === 'space' || behind === 'nothing') && { behind }),
    ...(style && { style }),
    ...(picture && { picture }),
  };
}
