// What text says of its looks beside its styles.
import { remembered } from '#core/lists/remembered.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordPosition } from '#docx/edit/document/positions.ts';
import { flattenInline, type PlacedItem, positioned } from '#docx/edit/text/inline-items.ts';

/** Names of stored properties, such as `jc` and `b`. */
export interface OwnFormat {
  /**
   * Local names without their prefix. An empty set means that nothing is set by hand, as far as
   * the properties that count here go.
   */
  readonly paragraph: ReadonlySet<string>;
  readonly text: ReadonlySet<string>;
  readonly characterStyle?: string;
}

/**
 * The style itself, the looks of the paragraph mark, the section that ends here and the record of
 * a tracked change aren't looks that the paragraph has by hand.
 */
const besideParagraph = new Set(['pStyle', 'rPr', 'sectPr', 'pPrChange']);
const besideText = new Set(['rStyle', 'lang', 'noProof', 'rPrChange', 'webHidden']);

/**
 * Without properties the set is empty, so callers needn't ask whether a `pPr` or `rPr` exists.
 */
const named = (properties: LosslessNode | undefined, beside: ReadonlySet<string>): ReadonlySet<string> =>
  new Set((properties ? elements(properties) : []).map(localName).filter(name => !beside.has(name)));

/**
 * Places are given before the filter, so `start` and `end` still count in the whole paragraph.
 */
const textRuns = (paragraph: LosslessNode): readonly PlacedItem[] =>
  positioned(flattenInline(paragraph)).filter(item => !item.marker && item.text !== '');

/**
 * An item that isn't a run itself answers with the first `r` found in it.
 */
const propertiesOf = ({ node }: PlacedItem) =>
  first(localName(node) === 'r' ? node : first(node, 'r'), 'rPr');

/** What the character behind the place says itself, and its paragraph. */
export function ownFormatAt(document: WordEditingDocument, { paragraph, offset }: WordPosition): OwnFormat {
  const { node } = document.paragraph(paragraph)!;
  const runs = textRuns(node);
  // With runs 0–2 and 2–4, offset 2 finds the second, as the first one's end isn't beyond it.
  // Offset 4 finds none and falls back to the last. A paragraph without text has no run, and so an
  // empty `text`.
  const run = runs.find(({ end }) => end > offset) ?? runs.at(-1);
  const properties = run && propertiesOf(run);
  const characterStyle = attribute(first(properties, 'rStyle'), 'val');
  return {
    paragraph: named(first(node, 'pPr'), besideParagraph),
    text: named(properties, besideText),
    ...(characterStyle && { characterStyle }),
  };
}

/** Where a paragraph was formatted by hand, beside what its style gives. */
export interface FormattingGuide {
  readonly style?: string;
  /**
   * Tells of the paragraph's own properties only; formatted letters show up in `texts` alone.
   */
  readonly isFormatted: boolean;
  /** Stretches of formatted text. */
  readonly texts: readonly { readonly from: number; readonly to: number }[];
}

/** The same record for the same paragraph. */
export const formattingGuide = remembered(newGuide);

/**
 * Has to stay a function declaration: the constant above uses it while the module loads.
 */
function newGuide(paragraph: LosslessNode): FormattingGuide {
  const properties = first(paragraph, 'pPr');
  const style = attribute(first(properties, 'pStyle'), 'val');
  const texts: { from: number; to: number }[] = [];
  for (const run of textRuns(paragraph)) {
    if (named(propertiesOf(run), besideText).size === 0) continue;
    const last = texts.at(-1);
    // Touching runs become one stretch even if they are formatted differently: 0–3 and 3–5 give
    // 0–5. A plain run between them leaves a gap.
    if (last && last.to === run.start) last.to = run.end;
    else texts.push({ from: run.start, to: run.end });
  }
  return { ...(style && { style }), isFormatted: named(properties, besideParagraph).size > 0, texts };
}
