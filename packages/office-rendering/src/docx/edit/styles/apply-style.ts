// Gives the selection a style.
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import { setProperty } from '#core/lossless/properties.ts';
import { attr, child } from '#core/xml/node.ts';
import { isCaret } from '#docx/edit/document/positions.ts';
import { changeParagraphs } from '#docx/edit/format/format-paragraphs.ts';
import { formatText } from '#docx/edit/format/format-text.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import { characterStyle } from '#docx/edit/format/run-changes.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { builtInStyles } from './built-in-styles.ts';
import { ensureStyle } from './ensure-style.ts';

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
    const { prefix } = edit;
    changeParagraphs(edit, properties => {
      const isDefault = style === styles.defaultParagraphStyle;
      setProperty(properties, `${prefix}:pStyle`, isDefault ? null : { [`${prefix}:val`]: style });
      // The style's own list, or none, takes the place of the one before.
      if (attribute(first(first(properties, 'numPr'), 'numId'), 'val') !== undefined && isHeading(id))
        setProperty(properties, `${prefix}:numPr`, null);
    });
    return undefined;
  };

const isHeading = (id: string) => /^(?:Heading\d|Title|Subtitle)$/.test(id);

/** Some of a paragraph's text is selected, not all. */
function isWithinParagraph({ document, selection, range: { start, end } }: WordEdit): boolean {
  if (isCaret(selection) || start.paragraph !== end.paragraph) return false;
  return start.offset > 0 || end.offset < document.paragraphs[end.paragraph]!.text.length;
}
