// The styles that a document offers: its own, and the built-in ones that it doesn't have yet.
import { remembered } from '#core/lists/remembered.ts';
import { attr, attrIfAny, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { inheritedFont, stylesOf } from '#docx/edit/format/inherited-look.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { WordFont } from '#docx/read/fonts/word-font.ts';
import { isOn, valOf } from '#docx/read/markup.ts';
import type { StyleResolver } from '#docx/read/styles/style-resolver.ts';
import { builtInStyles } from './built-in-styles.ts';

export interface ListedStyle {
  readonly id: string;
  readonly name: string;
  readonly type: 'paragraph' | 'character';
  readonly quick: boolean;
  /** The document has it already. */
  readonly stored: boolean;
  readonly priority: number;
  /** How its text looks. */
  readonly font: WordFont;
}

/** Paragraph and character styles that aren't hidden, by priority and name. The same list for the same styles and theme. */
export function styleList(model: WordDocumentModel): readonly ListedStyle[] {
  return listOf(stylesOf(model), model);
}

const listOf = remembered((styles: StyleResolver, model: WordDocumentModel): readonly ListedStyle[] => {
  const stored = children(styles.root, 'style');
  const names = new Set(stored.map(style => valOf(style, 'name')?.toLowerCase()));
  const usual = inheritedFont(styles);
  const own = stored.filter(isShown).map(style => listed(model, style));
  const others = builtInStyles
    .filter(({ name }) => !names.has(name.toLowerCase()))
    .map(({ id, name, type, quick = false, priority, run = '' }) => ({
      id,
      name: shownName(name),
      type,
      quick,
      stored: false,
      priority,
      font: styles.run(usual, parseXmlText(`<w:rPr>${run}</w:rPr>`)),
    }));
  return [...own, ...others].sort((a, b) => a.priority - b.priority || a.name.localeCompare(b.name));
});

const isShown = (style: XmlNode) => {
  const type = attr(style, 'type', 'paragraph');
  const isHidden = isOn(child(style, 'semiHidden')) && !isOn(child(style, 'unhideWhenUsed'));
  return (type === 'paragraph' || type === 'character') && !isHidden;
};

function listed(model: WordDocumentModel, style: XmlNode): ListedStyle {
  const id = attr(style, 'styleId');
  const type = attrIfAny(style, 'type') === 'character' ? 'character' : 'paragraph';
  const styles = stylesOf(model);
  return {
    id,
    name: shownName(valOf(style, 'name') ?? id),
    type,
    quick: isOn(child(style, 'qFormat')),
    stored: true,
    priority: numberAttr(child(style, 'uiPriority'), 'val', usualPriority(valOf(style, 'name'))),
    font: type === 'character' ? inheritedFont(styles, undefined, id) : inheritedFont(styles, id),
  };
}

/** Files leave out what a built-in style has anyway: "Normal" comes first without saying so. */
const usualPriority = (name: string | undefined) =>
  builtInStyles.find(style => style.name.toLowerCase() === name?.toLowerCase())?.priority ?? 99;

/** Built-in styles are stored with small letters. */
const shownName = (name: string) => name.replace(/^[a-z]/, letter => letter.toUpperCase());
