// Makes a style after the selected text, and changes one wherever it is used.
import { attr, child } from '#core/xml/node.ts';
import { formatOfFont } from '#docx/edit/format/format-at.ts';
import { inheritedFont, styleLook, stylesOf } from '#docx/edit/format/inherited-look.ts';
import type { StyleFields } from '#docx/edit/styles/style-kinds.ts';
import type { ParagraphStyle } from '#docx/model/paragraph.ts';
import type { FormField, FormGroup, FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { shownStyles } from '#pages/word/styles/shown-styles.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';
import { changedLook, fontGroups } from './font-dialog.ts';
import { changedParagraphs, paragraphGroups } from './paragraph-fields.ts';

/** A new style starts with the look of the selection; its name is all that it needs. */
export function openNewStyle(view: WordRooms): void {
  // `paragraph` may be missing; then the form has no paragraph groups and the new style gets no
  // paragraph look.
  const { text, paragraph } = view.format.now;
  const name: FormField = { id: 'name', label: tr('Name'), kind: 'text', value: freeName(view) };
  const kind: FormField = {
    id: 'kind',
    label: tr('Meant for'),
    kind: 'choice',
    value: 'paragraph',
    choices: kinds,
  };
  // Only the first of the font groups is offered here, as in the form that modifies a style.
  const groups = [
    { fields: [name, kind] },
    ...fontGroups(text, view.session.document.model).slice(0, 1),
    ...(paragraph ? paragraphGroups(paragraph) : []),
  ];
  // Values left alone aren't handed over, so an untouched name falls back to the proposed one, and
  // an untouched kind counts as 'paragraph'.
  openForm(view, tr('New Style'), groups, ({ name: chosen = name.value, kind, ...changed }) => {
    const isText = kind === 'text';
    // Without a paragraph look, `changeOf` skips the paragraph values, so those typed before the
    // kind was switched to 'text' don't get into a text style.
    const look = changeOf(isText ? undefined : paragraph, changed);
    view.apply({ op: 'create_style', of: isText ? 'text' : 'paragraph', ...look, name: String(chosen) });
  });
}

const kinds = [
  { value: 'paragraph', label: tr('Whole paragraphs') },
  { value: 'text', label: tr('Selected text') },
];

/**
 * Counts up from 1 to the first name that no shown style has: with Style1 and Style3 taken, it
 * gives Style2.
 */
function freeName({ session }: WordRooms): string {
  const names = new Set(shownStyles(session.document.model).map(style => style.name));
  let number = 1;
  while (names.has(tr('Style{number}', { number }))) number++;
  return tr('Style{number}', { number });
}

/**
 * Fills the form from the stored style and its inherited look, then applies only what was changed.
 * An id that isn't among the shown styles opens nothing.
 */
export function openModifyStyle(view: WordRooms, id: string): void {
  const { model } = view.session.document;
  const styles = stylesOf(model);
  const own = shownStyles(model).find(style => style.id === id);
  if (!own) return;
  const { type } = own;
  const isText = type === 'character';
  const listed = shownStyles(model).filter(style => style.type === type);
  const stored = styles.style(id, type);
  // Only a style stored with `customStyle` gets a name field; the others keep their names.
  const isOwn = attr(stored, 'customStyle') !== '';
  const choices = listed.map(style => ({ value: style.id, label: style.name }));
  // A style can't be based on itself, but it may well follow itself: the field for the next
  // paragraph offers the full list and falls back to this very id.
  const others = choices.filter(({ value }) => value !== id);
  const head: FormGroup = {
    fields: [
      ...(isOwn ? [{ id: 'name', label: tr('Name'), kind: 'text', value: own.name } as const] : []),
      {
        id: 'basedOn',
        label: tr('Based on'),
        kind: 'choice',
        value: attr(child(stored, 'basedOn'), 'val'),
        choices: [{ value: '', label: tr('(no style)') }, ...others],
      },
      ...(isText
        ? []
        : [
            {
              id: 'next',
              label: tr('Following paragraph'),
              kind: 'choice',
              value: attr(child(stored, 'next'), 'val') || id,
              choices,
            } as const,
          ]),
    ],
  };
  // Undefined for a text style, which keeps paragraph fields out of the form and, through
  // `changeOf`, a paragraph look out of the command.
  const style = isText ? undefined : styleLook(styles, id).style;
  const font = isText ? inheritedFont(styles, undefined, id) : inheritedFont(styles, id);
  const groups = [
    head,
    ...fontGroups(formatOfFont(font), view.session.document.model).slice(0, 1),
    ...(style ? paragraphGroups(style) : []),
  ];
  openForm(view, tr('Modify Style: {name}', { name: own.name }), groups, changed => {
    // Agreeing without having changed anything leaves the document untouched.
    if (Object.keys(changed).length > 0)
      view.apply({ op: 'change_style', style: id, ...changeOf(style, changed) });
  });
}

/**
 * Sorts the flat values of either form into the fields of a style command. What wasn't changed
 * stays out altogether, so the command doesn't set it.
 */
function changeOf(style: ParagraphStyle | undefined, changed: FormValues): StyleFields {
  const { name, basedOn, next } = changed;
  const text = changedLook(changed);
  const paragraph = style && changedParagraphs(style, changed);
  // Compared with undefined rather than tested for truth, because an empty `basedOn` is an answer
  // too: the choice of no style.
  return {
    ...(name !== undefined && { name: String(name) }),
    ...(basedOn !== undefined && { basedOn: String(basedOn) }),
    ...(next !== undefined && { next: String(next) }),
    ...(text && { textLook: text }),
    ...(paragraph && { paragraphLook: paragraph }),
  };
}
