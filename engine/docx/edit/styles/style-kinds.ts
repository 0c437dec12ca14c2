// The edits of styles, and of what has them.
import { record } from '#core/checks/list-checks.ts';
import { oneOf, optional, optionalString, requireString } from '#core/checks/value-checks.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import { type ParagraphLook, paragraphLook, paragraphLookChecks } from '#docx/edit/format/paragraph-look.ts';
import { type TextLook, textLook, textLookChecks } from '#docx/edit/format/text-look.ts';
import { always, kind } from '#docx/edit/records/edit-kind.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { applyStyle } from './apply-style.ts';
import { builtInStyles } from './built-in-styles.ts';
import { deleteStyle } from './delete-style.ts';
import { changeStyle, createStyle, createTextStyle, type StyleChange, updateStyle } from './edit-style.ts';
import { styleList } from './style-list.ts';

/** How a style looks, and what it goes by; what isn't named stays. */
export interface StyleFields {
  readonly name?: string;
  /** Other styles, by id. */
  readonly basedOn?: string;
  /**
   * An id, not a name: it isn't looked up as the edited style is, and an empty string takes the
   * entry away.
   */
  readonly next?: string;
  readonly textLook?: TextLook;
  readonly paragraphLook?: ParagraphLook;
}

/**
 * The name is left out because create_style requires it, while change_style leaves it optional.
 */
const styleFields = {
  basedOn: optionalString,
  next: optionalString,
  textLook: optional(record(textLookChecks)),
  paragraphLook: optional(record(paragraphLookChecks)),
};

/**
 * Only fields that were given become keys, since spreading false or undefined adds nothing. The
 * name and ids are compared with undefined, so an empty next still gets through and clears its
 * entry, while a missing one leaves it alone.
 */
const styleChange = ({ name, basedOn, next, ...looks }: StyleFields): StyleChange => ({
  ...(name !== undefined && { name }),
  ...(basedOn !== undefined && { basedOn }),
  ...(next !== undefined && { next }),
  ...(looks.textLook && { text: textLook(looks.textLook) }),
  ...(looks.paragraphLook && { paragraph: paragraphLook(looks.paragraphLook) }),
});

/** The id of a style that is called by it or by its name. */
function styleId(model: WordDocumentModel, called: string): string {
  const stored = stylesOf(model);
  if (stored.style(called, 'paragraph') ?? stored.style(called, 'character')) return called;
  const styles = styleList(model);
  // Ids are tried before names, and names match in any case, so “heading 1” finds “Heading 1”. The
  // built-in list comes last, by id alone.
  const found =
    styles.find(({ id }) => id === called) ??
    styles.find(({ name }) => name.toLowerCase() === called.toLowerCase()) ??
    builtInStyles.find(({ id }) => id === called);
  if (found) return found.id;
  throw new UserFacingError(tr('There is no style “{name}”.', { name: called }));
}

/**
 * Ties each edit to its field checks, its label and the command that carries it out. Labels are
 * functions, so tr runs when one is asked for, not when the module loads. Where styleId is used,
 * an unknown style fails while the command is being built, before the edit runs.
 */
export const styleKinds = {
  apply_style: kind<{ readonly style: string }>({
    fields: { style: requireString },
    step: () => tr('Style'),
    command: ({ style }, { model }) => applyStyle(styleId(model, style)),
    repeats: true,
    help: 'Gives paragraphs or text a style, by its name such as “Heading 1”.',
  }),
  create_style: kind<StyleFields & { readonly name: string; readonly of: 'paragraph' | 'text' }>({
    fields: { name: requireString, of: oneOf('paragraph', 'text'), ...styleFields },
    step: () => tr('New Style'),
    // The name goes in as its own argument and is missing from the change. A basedOn among the
    // fields replaces the base that createStyle takes from the selected paragraph.
    command: ({ of, name, ...fields }) =>
      (of === 'text' ? createTextStyle : createStyle)(name, styleChange(fields)),
    help: 'Makes a style that looks like the text or the paragraph, or has what “textLook” and “paragraphLook” say.',
  }),
  change_style: kind<StyleFields & { readonly style: string }>({
    fields: { style: requireString, name: optionalString, ...styleFields },
    step: () => tr('Modify Style'),
    // An id from the built-in list may not be stored yet; changeStyle brings that style in before
    // changing it.
    command: ({ style, ...fields }, { model }) => changeStyle(styleId(model, style), styleChange(fields)),
    help: 'Changes a style wherever it is used; “textLook” and “paragraphLook” hold fields of format_text and format_paragraphs.',
    anywhere: always,
  }),
  delete_style: kind<{ readonly style: string }>({
    fields: { style: requireString },
    step: () => tr('Delete Style'),
    // A built-in style that the document doesn't have can still resolve to an id here, and
    // deleteStyle then refuses it with its own message.
    command: ({ style }, { model }) => deleteStyle(styleId(model, style)),
    help: 'Deletes a style that isn’t built in; its text looks like text without a style again.',
    anywhere: always,
  }),
  /** The style takes on the look of the selected text. */
  update_style: kind<{ readonly style: string }>({
    fields: { style: requireString },
    step: () => tr('Update Style'),
    command: ({ style }) => updateStyle(style),
    help: 'Gives a style the look of the paragraph, wherever the style is used.',
  }),
};
