// Takes the look of one place to another.
import { cloneTree, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { isCaret, ordered, type WordSelection } from '#docx/edit/document/positions.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { plainProperties } from '#docx/edit/text/typed-format.ts';
import { changeParagraphs } from './format-paragraphs.ts';
import { formatText } from './format-text.ts';

/**
 * `paintLook` clones these nodes each time it writes them, since one look goes into many runs and
 * paragraphs.
 */
export interface CopiedLook {
  readonly text: readonly LosslessNode[];
  /** Absent where only some words were selected. */
  readonly paragraph?: readonly LosslessNode[];
}

/**
 * What stays with its paragraph: the look of its mark, its section and the record of its earlier
 * settings. Copying leaves these out and painting keeps those of the target; otherwise a section
 * could move along with a look.
 */
const BESIDE = new Set(['rPr', 'sectPr', 'pPrChange']);

export function copiedLook({ paragraphs }: WordEditingDocument, selection: WordSelection): CopiedLook {
  const { start, end } = ordered(selection);
  const { node, text } = paragraphs[start.paragraph]!;
  const items = positioned(flattenInline(node)).filter(item => hasLocalName(item.node, 'r'));
  // The run behind the start counts: with runs at 0–2 and 2–4, offset 2 takes the second. At the
  // paragraph's end no run ends later, so the last one serves; without runs the copied text look
  // is empty.
  const item = items.find(each => each.end > start.offset) ?? items.at(-1);
  const own = plainProperties(first(item?.node, 'rPr'));
  // In a paragraph of five characters, 0 to 5 is whole and 0 to 4 is not.
  const isWhole =
    isCaret(selection) || start.paragraph < end.paragraph || end.offset - start.offset === text.length;
  const properties = first(node, 'pPr');
  const set = properties ? elements(properties).filter(each => !BESIDE.has(localName(each))) : [];
  // An empty `paragraph` differs from an absent one: painting the empty one clears the target's
  // own settings, while the absent one leaves them alone.
  return { text: own ? elements(own) : [], ...(isWhole && { paragraph: set }) };
}

/** Paragraphs take the look on when more than some of their words are selected. */
export const paintLook =
  ({ text, paragraph }: CopiedLook): WordCommand =>
  edit => {
    formatText(properties => {
      // The target keeps its tracked insertion or deletion, its language and the record of its
      // earlier look; all else gives way to the copied look.
      const kept = elements(properties).filter(each => /^(?:ins|del|lang|rPrChange)$/.test(localName(each)));
      const isRecord = (each: LosslessNode) => hasLocalName(each, 'rPrChange');
      // The schema wants the children of `rPr` in a fixed order: `ins` and `del` at the beginning,
      // `lang` near the end and `rPrChange` last.
      opened(properties).children = [
        ...kept.filter(each => !isRecord(each) && !hasLocalName(each, 'lang')),
        ...text.filter(each => !hasLocalName(each, 'lang')).map(cloneTree),
        ...kept.filter(each => hasLocalName(each, 'lang')),
        ...kept.filter(isRecord),
      ];
    })(edit);
    const { start, end } = edit.range;
    // Paragraph settings follow for a caret or a selection across paragraphs, and only if the
    // copied look has any.
    if (!paragraph || (start.paragraph === end.paragraph && !isCaret(edit.selection))) return undefined;
    changeParagraphs(edit, properties => {
      const kept = elements(properties).filter(each => BESIDE.has(localName(each)));
      // The kept elements go last, where the schema has `rPr`, `sectPr` and `pPrChange`.
      opened(properties).children = [...paragraph.map(cloneTree), ...kept];
    });
    return undefined;
  };
