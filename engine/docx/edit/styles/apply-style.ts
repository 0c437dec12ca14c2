// Gives the selection a style.
import { opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { setProperty } from '#core/lossless/properties.ts';
import { attr, child } from '#core/xml/node.ts';
import { isCaret } from '#docx/edit/document/positions.ts';
import { changeParagraphs } from '#docx/edit/format/format-paragraphs.ts';
import { formatPart, formatText } from '#docx/edit/format/format-text.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import { characterStyle } from '#docx/edit/format/run-changes.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline } from '#docx/edit/text/inline-items.ts';
import { builtInStyles } from './built-in-styles.ts';
import { ensureStyle } from './ensure-style.ts';
import { showUsedStyle } from './show-used-style.ts';

/**
 * Character styles go to the selected text, paragraph styles to its paragraphs. A paragraph style with a character
 * style of its own goes to a few selected words as that.
 */
export const applyStyle =
  (id: string): WordCommand =>
  edit => {
    const styles = stylesOf(edit.document.model);
    const stored = styles.style(id, 'paragraph');
    const isCharacter =
      styles.style(id, 'character') !== undefined ||
      (!stored && builtInStyles.find(style => style.id === id)?.type === 'character');
    const linked = attr(child(stored, 'link'), 'val');
    if (isCharacter || (linked !== '' && isWithinParagraph(edit))) {
      const style = isCharacter ? (ensureStyle(edit, id) ?? id) : linked;
      return formatText(characterStyle(style))(edit);
    }
    const style = stored ? id : ensureStyle(edit, id);
    if (style === undefined) return undefined;
    showUsedStyle(edit, style);
    const { prefix, document } = edit;
    changeParagraphs(edit, (properties, paragraph) => {
      opened(properties).children = elements(properties).filter(each => STAYS.has(localName(each)));
      if (style !== styles.defaultParagraphStyle)
        setProperty(properties, `${prefix}:pStyle`, { [`${prefix}:val`]: style });
      const { node, text } = document.paragraph(paragraph)!;
      const looks = prevailingLooks(node, text.length);
      if (looks.size === 0) return;
      const whole = { paragraph, from: 0, to: text.length, withMark: true };
      formatPart(edit, whole, look => {
        for (const each of elements(look)) if (looks.has(localName(each))) remove(look, each);
      });
    });
    return undefined;
  };

/** What paragraphs say themselves gives way to the style, but for what isn't a look. */
const STAYS = new Set(['rPr', 'sectPr', 'pPrChange', 'framePr']);

/** What text says of itself and no style can say for it. */
const OWN = new Set('rStyle lang noProof highlight vanish webHidden rtl cs ins del rPrChange'.split(' '));

/** The looks that more than half of the text has of itself: a single word in italics is meant, a whole text isn't. */
function prevailingLooks(paragraph: LosslessNode, length: number): ReadonlySet<string> {
  const lengths = new Map<string, number>();
  for (const { node, text } of flattenInline(paragraph)) {
    const look = hasLocalName(node, 'r') ? first(node, 'rPr') : undefined;
    for (const each of look ? elements(look) : [])
      lengths.set(localName(each), (lengths.get(localName(each)) ?? 0) + text.length);
  }
  const found = [...lengths].filter(([name, share]) => share * 2 > length && !OWN.has(name));
  return new Set(found.map(([name]) => name));
}

/** Some of a paragraph's text is selected, not all. */
function isWithinParagraph({ document, selection, range: { start, end } }: WordEdit): boolean {
  if (isCaret(selection) || start.paragraph !== end.paragraph) return false;
  return start.offset > 0 || end.offset < document.paragraph(end.paragraph)!.text.length;
}
