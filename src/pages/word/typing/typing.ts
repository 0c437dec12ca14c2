// What keys, input methods and the clipboard bring into the text.
import { paragraphModel, writtenLanguage } from '#docx/edit/document/paragraph-models.ts';
import { isCaret, ordered, samePosition, type WordSelection } from '#docx/edit/document/positions.ts';
import { selectedText } from '#docx/edit/document/selected-text.ts';
import { fieldToSelect } from '#docx/edit/forms/fill-text.ts';
import { shiftIndents } from '#docx/edit/lists/shift-indents.ts';
import { listFromMarker, typedMarker } from '#docx/edit/lists/typed-marker.ts';
import { fieldBetween } from '#docx/edit/references/fields/field-ranges.ts';
import { linkAt, setLink } from '#docx/edit/references/links/hyperlinks.ts';
import { clearCells } from '#docx/edit/tables/commands/columns.ts';
import { deleteSelected } from '#docx/edit/tables/commands/delete-selected.ts';
import { beginsWithTable, lineAboveTable } from '#docx/edit/tables/commands/line-above.ts';
import { nextCell } from '#docx/edit/tables/commands/rows.ts';
import { selectedCells, tableAt } from '#docx/edit/tables/grid/table-at.ts';
import { cleanText } from '#docx/edit/typing/clean-text.ts';
import { deleteTo } from '#docx/edit/typing/delete-text.ts';
import { newParagraphWith } from '#docx/edit/typing/new-paragraph.ts';
import { withoutPrompts } from '#docx/edit/typing/placeholders.ts';
import type { TextMatch } from '#docx/edit/typing/replace-all.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { typeText } from '#docx/edit/typing/type-text.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { behind, correctionOf, isCorrecting } from '#pages/shared/typing/corrections.ts';
import type { WordClipboard } from '#pages/word/clipboard/word-clipboard.ts';
import type { WordEquations } from '#pages/word/equations/word-equations.ts';
import type { WordForms } from '#pages/word/forms/word-forms.ts';
import { writeInShape } from '#pages/word/objects/write-in-shape.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { completeAddress } from '#types/complete-address.ts';
import { tr } from '#types/tr.ts';
import { deletedByKey } from './moves.ts';

interface TypedInto extends WordRooms {
  readonly clipboard: WordClipboard;
  readonly equations: WordEquations;
  readonly forms: WordForms;
}

export class WordTyping {
  readonly #view: TypedInto;
  #composed: TextMatch | undefined;
  /** The caret as the last letters left it. */
  #left: WordSelection | undefined;

  constructor(view: TypedInto) {
    this.#view = view;
  }

  insert(typed: string): void {
    if (this.#view.clipboard.pending.holds(() => this.insert(typed))) return;
    const text = cleanText(typed);
    const view = this.#view;
    if (view.equations.type(text)) return;
    const newRoom = this.#findPlace();
    if (text === ' ' && view.forms.act()) return;
    const { changes } = view.format;
    const { forms } = view;
    const { isInside, isOutside } = forms;
    const goesOn = view.session.drawnSelection === this.#left;
    // Text in another look than that before is taken back alone.
    if (changes.length > 0) view.session.closeStep();
    forms.typing(() => {
      view.edit(tr('Typing'), typeText(text, changes, { isInside, isOutside, goesOn }), { joins: 'typing' });
      this.#joinRoom(newRoom);
      // Text has the chosen look now, and what follows goes on with it.
      view.format.forget();
      // A step of its own: one undo leaves what was typed.
      if (text === ' ' && typedMarker(view.session)) view.edit(tr('Automatic List'), listFromMarker);
      else if (text.length === 1 && isCorrecting()) this.#correct(correctionOf);
    });
    this.#left = view.session.drawnSelection;
  }

  /**
   * Letters and new lines go into a selected shape or text box, and behind other selected objects. Answers with the
   * document if a shape got room for text only now.
   */
  #findPlace(): WordDocumentModel | undefined {
    const { session } = this.#view;
    const { model } = session.document;
    if (this.#view.objects.shown && !writeInShape(this.#view)) this.#leaveObject();
    return session.document.model === model ? undefined : session.document.model;
  }

  /** One undo takes back a shape's new room with what came into it first. */
  #joinRoom(newRoom: WordDocumentModel | undefined): void {
    const { session } = this.#view;
    if (newRoom && newRoom !== session.document.model) session.joinSteps();
  }

  /** What is typed comes behind a selected object: only Delete and the clipboard take it away. */
  #leaveObject(): void {
    const view = this.#view;
    if (!view.objects.shown) return;
    const { end } = ordered(view.selection);
    view.select({ anchor: end, focus: end });
  }

  #correct(find: typeof correctionOf): void {
    const view = this.#view;
    const { paragraph, offset } = view.selection.focus;
    const { document } = view.session;
    const { text } = document.paragraph(paragraph)!;
    const language = writtenLanguage(document, { paragraph, offset });
    // A prompt says nothing: its full stop ends no sentence.
    const typed = withoutPrompts(document, paragraph).slice(0, offset);
    // An empty line may part them.
    const above = [paragraph - 1, paragraph - 2]
      .filter(at => at >= 0)
      .map(at => document.paragraph(at)?.text)
      .find(Boolean);
    const correction = find(typed, language, above);
    if (!correction) return;
    const at = (offset: number) => ({ paragraph, offset });
    const on = { anchor: at(correction.from), focus: at(correction.to) };
    if (correction.text !== undefined)
      view.editOnce(tr('Automatic Correction'), replaceSelection(correction.text), { on });
    else if (!linkAt(document, on))
      view.editOnce(
        tr('Automatic Link'),
        setLink(completeAddress(typed.slice(correction.from, correction.to))),
        { on },
      );
    // The caret stays where it is in the text behind.
    const { length } = view.session.document.paragraph(paragraph)!.text;
    const caret = at(length - (text.length - offset));
    view.select({ anchor: caret, focus: caret });
  }

  /**
   * In a form to the next field, in a table to another cell; several paragraphs, and a list item from its beginning, go
   * further in or out.
   */
  tab(back: boolean): void {
    const view = this.#view;
    const { anchor, focus } = view.selection;
    if (view.forms.tab(back)) return;
    if (tableAt(view.session.document, focus.paragraph)) {
      if (isCorrecting() && view.session.drawnSelection === this.#left) this.#correct(behind);
      view.edit(tr('Insert Row'), nextCell(back ? -1 : 1));
      return;
    }
    const isItem = paragraphModel(view.session.document, focus.paragraph)?.listFormat !== undefined;
    const isWhole = anchor.paragraph !== focus.paragraph;
    const name = isItem ? tr('Change List Level') : back ? tr('Decrease Indent') : tr('Increase Indent');
    if (isWhole || back || (isItem && focus.offset === 0)) view.edit(name, shiftIndents(back ? -1 : 1));
    else this.insert('\t');
  }

  /** Where the text is that an input method holds. */
  get composed(): TextMatch | undefined {
    return this.#composed;
  }

  /** Shows at the caret what an input method holds, as text that comes and goes without a step of its own. */
  compose(text: string): void {
    const view = this.#view;
    if (this.#composed) view.drop();
    this.#composed = undefined;
    if (view.equations.compose(text)) return;
    this.#findPlace();
    const { isInside, isOutside } = view.forms;
    if (text === '' || !view.editOnce(tr('Typing'), typeText(text, [], { isInside, isOutside }))) return;
    const { paragraph, offset } = view.selection.focus;
    this.#composed = { paragraph, start: offset - text.length, end: offset };
  }

  newParagraph(): void {
    if (this.#view.forms.act()) return;
    const newRoom = this.#findPlace();
    if (isCorrecting() && isCaret(this.#view.selection)) this.#correct(behind);
    const { session, selection } = this.#view;
    const isAbove = beginsWithTable(session.document, selection);
    const { format, forms } = this.#view;
    const command = isAbove ? lineAboveTable : newParagraphWith(format.changes, forms.isOutside);
    this.#view.editOnce(tr('Typing'), command, { labelsLater: true });
    this.#joinRoom(newRoom);
    // The new line has the chosen look.
    format.forget();
  }

  newLine(): void {
    const newRoom = this.#findPlace();
    this.#view.edit(tr('Typing'), replaceSelection('\v'), { joins: 'typing' });
    this.#joinRoom(newRoom);
  }

  /** Deletes what is selected, else the character or word before or behind the caret. */
  delete(by: 1 | -1, unit: 'character' | 'word'): void {
    const view = this.#view;
    if (selectedCells(view.session.document, view.selection)) {
      view.edit(tr('Deleting'), by < 0 ? deleteSelected : clearCells);
      return;
    }
    const isCaretOnly = isCaret(view.selection);
    const { from: focus, to } = deletedByKey(view, view.selection, by, unit);
    const { whole } = view.selection;
    if (by > 0 && isCaretOnly && samePosition(to, focus) && !whole) return;
    // A field is selected first, so that nobody loses one by a key too many.
    const { document } = view.session;
    const range = ordered({ anchor: focus, focus: to });
    const field =
      isCaretOnly &&
      (fieldToSelect(document, range, focus.offset, view.forms) ?? fieldBetween(document, focus, to));
    if (field) {
      view.select(field);
      return;
    }
    const step = isCaretOnly
      ? { joins: `delete ${by}`, on: { ...view.selection, anchor: focus, focus } }
      : {};
    view.forms.typing(() => view.editOnce(tr('Deleting'), deleteTo(to), step));
  }

  selectedText(): string {
    return selectedText(this.#view.session.document, this.#view.selection);
  }
}
