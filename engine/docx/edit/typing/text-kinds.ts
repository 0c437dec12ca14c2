// The edits of text itself.
import { must, oneOf, optionalString, requireString } from '#core/checks/value-checks.ts';
import { blocksBeside } from '#docx/edit/clipboard/insert-blocks.ts';
import { markdownBlocks } from '#docx/edit/clipboard/other-programs/markdown.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { controlInfo, inlineControls } from '#docx/edit/forms/controls.ts';
import { fillIn } from '#docx/edit/forms/fill-in.ts';
import { formFields } from '#docx/edit/forms/form-fields.ts';
import {
  type BesideParagraph,
  besideChecks,
  placeBeside,
  sideOf,
} from '#docx/edit/records/beside-paragraph.ts';
import { kind } from '#docx/edit/records/edit-kind.ts';
import { wholeStory } from '#docx/edit/records/record-place.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import type { LetterCase } from '#types/letter-case.ts';
import { tr } from '#types/tr.ts';
import { changeCase, cycleCase } from './change-case.ts';
import { exchangeCode } from './character-codes.ts';
import { deleteParagraphs } from './delete-paragraphs.ts';
import { deleteSelection } from './delete-text.ts';
import { insertSymbol } from './insert-symbol.ts';
import { moveParagraphs } from './move-paragraphs.ts';
import { moveSection } from './move-section.ts';
import { hasLongPrompt } from './placeholders.ts';
import { replaceText } from './replace-all.ts';
import { replaceSelection } from './replace-selection.ts';
import { rewriteLine } from './rewrite-line.ts';
import { textAroundObjects } from './text-around-objects.ts';

/**
 * An empty text to seek would match at every place. Fields where '' does have a meaning use
 * requireString instead, such as the text of set_text.
 */
const someText = must(value => typeof value === 'string' && value !== '', 'must be a text that isn’t empty');

/** In the place of just these paragraphs, also where a prompt goes on behind them. */
const setText =
  (text: string): WordCommand =>
  edit => {
    // The order of these cases counts. A lone field is looked for first, so that the text goes
    // into it by way of fillIn and the field isn't replaced along with the blanks beside it.
    if (isFieldAlone(edit)) return fillIn(text)(edit);
    const around = textAroundObjects(edit, text);
    if (around) return around(edit);
    // rewriteLine gets one line only; a text with a line break becomes several paragraphs and
    // needs replaceSelection, as does a prompt that is longer than the range.
    return text.includes('\n') || hasLongPrompt(edit.document, edit.range.start)
      ? replaceSelection(text, { isExact: true, keepsComments: true })(edit)
      : rewriteLine(text)(edit);
  };

/** Whether a form's field or control for text, with blanks beside it, is all that the paragraph has. */
function isFieldAlone({ document, range: { start, end } }: WordEdit): boolean {
  const { node, text } = document.paragraph(start.paragraph)!;
  // Only controls for text count as a field here, so a control of another kind beside the field
  // doesn't make it “another”.
  const controls = inlineControls(node).filter(({ control }) => controlInfo(control)?.kind === 'text');
  // Two names are enough to tell one field from several, whatever their number.
  const [field, another] = [...formFields(node).filter(({ kind }) => kind === 'text'), ...controls];
  if (!field || another || start.paragraph !== end.paragraph) return false;
  // With the range 0 to 6 over “  abc ” and the field at 2 to 5, what is beside is three blanks,
  // so the answer is true. A field that fills the whole range leaves '' and gives false, and
  // setText goes on to its other ways.
  const beside = text.slice(start.offset, field.start) + text.slice(field.end, end.offset);
  return beside !== '' && beside.trim() === '';
}

/** Where blank lines part paragraphs, one at the end parts the new ones from what follows. */
const insertMarkdown =
  (markdown: string, side: 'before' | 'after'): WordCommand =>
  edit => {
    const { document, range } = edit;
    const at = range.end.paragraph;
    // Two line breaks at the end are needed: “a\n\n” leaves “\n\n”, which splits into three
    // pieces, while “a\n” splits into two and doesn't count.
    const endsBlank = markdown.slice(markdown.trimEnd().length).split('\n').length > 2;
    // The new blank paragraph is only for a text that parts its paragraphs so already: the one in
    // front is blank and the one behind has words. Comparing with false leaves out the end of the
    // story, where isBlank gives undefined.
    const isParted =
      endsBlank && side === 'after' && isBlank(document, at) && isBlank(document, at + 1) === false;
    const blocks = markdownBlocks(markdown);
    return blocksBeside(isParted ? [...blocks, { kind: 'paragraph', runs: [] }] : blocks, side)(edit);
  };

/**
 * Has three answers: undefined means that there is no paragraph with this number, which must not
 * pass for one with text.
 */
const isBlank = (document: WordEditingDocument, paragraph: number): boolean | undefined => {
  const text = document.paragraph(paragraph)?.text;
  return text === undefined ? undefined : text.trim() === '';
};

/**
 * Each key is the `op` of a record, with the checks of its fields, the name of its step and the
 * command made from it. Other code goes by these keys: editDocument handles replace_text on its
 * own and takes any op that begins with “move_” as one that gives paragraphs other numbers.
 */
export const textKinds = {
  insert_markdown: kind<{ readonly markdown: string } & BesideParagraph>({
    fields: { markdown: requireString, ...besideChecks },
    step: () => tr('Insert Text'),
    // What is left of the record without its markdown names the place, and sideOf makes “before”
    // or “after” of it.
    command: ({ markdown, ...beside }) => insertMarkdown(markdown, sideOf(beside)),
    place: placeBeside,
    help: 'Puts new paragraphs behind paragraph “after” (-1: at the start), or in front of paragraph “before”, as for text right below a table: # headings, - and 1. lists with deeper levels further in, | tables |, > quotes, ``` code, [links](https://…), **bold**, *italic*, ~~struck~~, formulas in LaTeX as $x^2$ or $$…$$, footnotes as [^1] with a line [^1]: text. Each other line is a paragraph, also an empty one: put none between paragraphs.',
  }),
  replace_text: kind<{ readonly find: string; readonly text: string }>({
    fields: { find: someText, text: requireString },
    step: () => tr('Replace'),
    command: ({ find, text }) => replaceText(find, text),
    // Without a named place the edit covers the open story alone; editDocument brings it to
    // headers, footers, notes and text boxes through runInTexts.
    place: (_, document) => wholeStory(document),
    help: 'Replaces every “find” in the paragraphs; where none is named, also in headers, footers, notes and text boxes.',
  }),
  set_text: kind<{ readonly text: string }>({
    fields: { text: requireString },
    step: () => tr('Typing'),
    // An empty text is a deletion, so setText never gets ''.
    command: ({ text }) => (text === '' ? deleteSelection : setText(text)),
    repeats: true,
    help: 'Puts text in place of all that the paragraphs say; their looks stay, and a line break begins a paragraph. Notes, pictures and other objects stay where the text names them as you read them, such as [note 1]; others go, and links on words that change.',
  }),
  insert_symbol: kind<{ readonly text: string; readonly font?: string }>({
    fields: { text: someText, font: optionalString },
    step: () => tr('Symbol'),
    command: ({ text, font }) => insertSymbol(text, font),
    before: true,
    repeats: true,
    help: 'Puts a sign before the text; with “font”, in that font.',
  }),
  delete_paragraphs: kind({
    fields: {},
    step: () => tr('Deleting'),
    command: () => deleteParagraphs,
    help: 'Takes whole paragraphs out.',
  }),
  move_section: kind<{ readonly to: 'up' | 'down' }>({
    fields: { to: oneOf('up', 'down') },
    step: () => tr('Move Section'),
    command: ({ to }) => moveSection(to === 'up' ? -1 : 1),
    help: 'Takes a heading with all text below it over the section before or behind it.',
  }),
  move_paragraphs: kind<{ readonly to: 'up' | 'down' }>({
    fields: { to: oneOf('up', 'down') },
    step: ({ to }) => (to === 'up' ? tr('Move Paragraph Up') : tr('Move Paragraph Down')),
    command: ({ to }) => moveParagraphs(to === 'up' ? -1 : 1),
    repeats: true,
    help: 'Takes paragraphs over the one before or behind them.',
  }),
  change_case: kind<{ readonly to: LetterCase | 'next' }>({
    fields: { to: oneOf('upper', 'lower', 'toggle', 'title', 'sentence', 'next') },
    step: () => tr('Change Case'),
    // “next” is no letter case of its own, so it must be sorted out before changeCase.
    command: ({ to }) => (to === 'next' ? cycleCase : changeCase(to)),
    repeats: true,
    help: 'Writes text in capitals, small letters or as a title; “toggle” swaps them.',
  }),
  /** A character becomes its code, or the code its character. */
  exchange_code: kind({
    fields: {},
    step: () => tr('Symbol'),
    command: () => exchangeCode,
    repeats: true,
    // A key does it while somebody types.
    help: false,
  }),
};
