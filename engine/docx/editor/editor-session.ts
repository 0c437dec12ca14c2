// An open Word document with its selection and its undo steps: where the window and the agent come in.

import { isRecorded, recordedEdit } from '#docx/compare/record-edit.ts';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import {
  caretAt,
  ordered,
  samePosition,
  type WordPosition,
  type WordSelection,
} from '#docx/edit/document/positions.ts';
import { commentOf, isTextBox, type StoryName, sameStory } from '#docx/edit/document/story-name.ts';
import { wholeStory } from '#docx/edit/records/record-place.ts';
import { withBoundTexts, withSameValues } from '#docx/edit/references/bindings/bound-texts.ts';
import { refuseForbidden } from '#docx/edit/review/protection/open-places.ts';
import { protectedError, protectionOf } from '#docx/edit/review/protection/protection.ts';
import { markMovedHere, type TakenText, takenText } from '#docx/edit/review/taken-text.ts';
import { trackAsIn } from '#docx/edit/review/track-setting.ts';
import { UnmarkedEditError } from '#docx/edit/review/unmarked-edit.ts';
import { type EditedDocument, runCommand, type WordCommand, within } from '#docx/edit/session/run-command.ts';
import { coveredRows } from '#docx/edit/tables/grid/covered-rows.ts';
import { emptyParagraph } from '#docx/edit/text/paragraph-marks.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { hasOldLabels, updateDocxText, withNewLabels } from '#docx/read/again/update-model.ts';
import { undoBudget } from '#types/undo-budget.ts';
import { type HistoryBudget, type SessionState, WordHistory } from './history.ts';
import { withPropertyFields } from './property-fields.ts';

export interface SessionOptions {
  readonly history?: HistoryBudget;
  /** Who edits and signs comments. */
  readonly author?: () => string;
}

export interface StepOptions {
  /** As `WordHistory.push` takes it. */
  readonly joins?: string;
  readonly track?: TrackingStamp;
  /** What the command works on, where that isn't what is selected. */
  readonly on?: WordSelection;
  /** List items far behind the edit may show their old numbers until `countLists` is called, or another step comes. */
  readonly labelsLater?: boolean;
  /** Text is taken out to be put elsewhere, or was: tracked, that is one change. */
  readonly moves?: 'from' | 'here';
  /** It says how to go on from now on, and is no step that is taken back. */
  readonly staysOnUndo?: boolean;
  /** The command asks for the password of a protected document itself. */
  readonly liftsProtection?: boolean;
  /** Somebody has agreed that the review won't show what the command does, if there is no record for that. */
  readonly mayStayUnmarked?: boolean;
}

export interface StoryEdit {
  readonly story: StoryName;
  readonly command: WordCommand;
  /** It means all text of the story, whatever is selected. */
  readonly isWhole?: true;
}

/**
 * The same story in another version of the document; nothing for a header that no page shows any more, or for a text box
 * whose place names another one now.
 */
function sameStoryOpen(
  document: WordEditingDocument,
  model: WordDocumentModel,
): WordEditingDocument | undefined {
  const { story } = document;
  const isHeader = story.address === 'hdr' || story.address === 'ftr';
  if (!isTextBox(story) && !isHeader) return new WordEditingDocument(model, story, document);
  if (!storiesOf(model).some(each => sameStory(each, story))) return undefined;
  const found = new WordEditingDocument(model, story, isHeader ? document : undefined);
  return isHeader || found.paragraphCount === document.paragraphCount ? found : undefined;
}

export class WordEditorSession {
  readonly #history: WordHistory;
  readonly #author: (() => string) | undefined;
  #state: SessionState;
  #isSealed = false;
  /** The text that was cut last, if changes were tracked. */
  #taken: TakenText | undefined;

  constructor(model: WordDocumentModel, { history = undoBudget().word, author }: SessionOptions = {}) {
    this.#author = author;
    this.#history = new WordHistory(history);
    this.#state = {
      document: withParagraph(new WordEditingDocument(withValues(model))),
      selection: caretAt(0, 0),
    };
  }

  get document(): WordEditingDocument {
    return this.#state.document;
  }

  /** What commands act on: of a table that the selection leaves, whole rows. */
  get selection(): WordSelection {
    return coveredRows(this.#state.document, this.#state.selection);
  }

  /** What is selected in the text; while another story is open, as the text was left. */
  get bodySelection(): WordSelection {
    const { document, bodySelection = caretAt(0, 0) } = this.#state;
    return document.story.address === 'body' ? this.selection : bodySelection;
  }

  /** The selection as it was drawn, to be drawn further. */
  get drawnSelection(): WordSelection {
    return this.#state.selection;
  }

  get undoName(): string | undefined {
    return this.#history.undoName;
  }

  get redoName(): string | undefined {
    return this.#history.redoName;
  }

  /** Where the open story was edited: the paragraphs are those of now, the last place comes first. */
  get editedPlaces(): readonly WordPosition[] {
    const { document } = this.#state;
    return this.#history.places.flatMap(({ document: then, selection: { focus } }) => {
      const id = then.paragraphs[focus.paragraph]?.id;
      const paragraph = sameStory(then.story, document.story) && id ? document.indexOf(id) : undefined;
      if (paragraph === undefined) return [];
      return [{ paragraph, offset: Math.min(focus.offset, document.paragraph(paragraph)!.text.length) }];
    });
  }

  /** The document so many steps away: -1 is that before the last one, 1 that after the next to be made again. */
  away(steps: number): { readonly name: string; readonly model: WordDocumentModel } | undefined {
    const step = this.#history.away(steps);
    return step && { name: step.name, model: step.state.document.model };
  }

  select(selection: WordSelection): void {
    this.#history.close();
    this.#state = { ...this.#state, selection };
  }

  /**
   * Runs a command as a step that `name` names in the menu. Answers whether the document changed. Fails where the
   * document's protection forbids what the command did. Protecting a document, and ending that, can't be undone.
   */
  run(name: string, command: WordCommand, step: StepOptions = {}): boolean {
    const { joins, track, on, moves, liftsProtection = false, labelsLater = false } = step;
    if (!labelsLater) this.countLists();
    const before = this.#state;
    const place = on ?? this.selection;
    const done = runCommand(before.document, place, command, track, this.#author?.(), { labelsLater });
    const { model } = before.document;
    const marked = track ? recorded(before.document, done, track, step) : done;
    const isMove = moves === 'here' && track !== undefined && this.#taken !== undefined;
    const after = isMove
      ? runCommand(marked.document, marked.selection, markMovedHere(this.#taken!), track)
      : marked;
    if (!liftsProtection) refuseForbidden(model, after.document.model, track !== undefined, this.#author?.());
    if (moves === 'from') this.#taken = track && takenText(before.document, ordered(place));
    if (after.document === before.document) {
      this.#state = { ...before, ...after };
      // A key such as Tab in a table took the caret elsewhere.
      if (!samePosition(after.selection.focus, before.selection.focus)) this.#history.close();
      return false;
    }
    this.#state = { ...before, ...withValuesShown(after, model) };
    if (!step.staysOnUndo) this.#history.push(name, before, this.#state, joins);
    // Nobody gets around a password by taking steps back.
    if (protectionOf(model) !== protectionOf(after.document.model)) {
      this.#history.clear();
      this.#isSealed = true;
    }
    return true;
  }

  /** Somebody has protected the document here, or ended that: no step from before may come back either. */
  get isSealed(): boolean {
    return this.#isSealed;
  }

  get hasOldNumbers(): boolean {
    return hasOldLabels(this.#state.document.model);
  }

  /** Gives all list items the numbers that they have now. Answers whether any had another one. */
  countLists(): boolean {
    const state = this.#state;
    const { document, selection } = state;
    const model = withNewLabels(document.model);
    if (model === document.model) return false;
    const counted = new WordEditingDocument(model, document.story, document);
    // The next key finds the new paragraphs listed.
    paragraphModel(counted, selection.focus.paragraph);
    this.#state = { ...state, document: counted };
    return true;
  }

  /** As `run`, for commands in several stories that are one step together; `edits` are in the order of `storiesOf`. */
  runInStories(name: string, edits: readonly StoryEdit[], track?: TrackingStamp, joins?: string): boolean {
    const before = this.#state;
    let { model } = before.document;
    let { selection: left } = before;
    let { bodySelection } = this;
    // Text boxes come first: they are named by places in the text around them, which its own edits move.
    for (const { story, command, isWhole } of edits.toReversed()) {
      const opened = new WordEditingDocument(model, story);
      const isOpen = sameStory(story, before.document.story);
      const isLeftBody = !isOpen && story.address === 'body' && story.part === model.part;
      const place = isOpen ? left : isLeftBody ? within(opened, bodySelection) : caretAt(0, 0);
      const on = isWhole ? wholeStory(opened) : place;
      // Nobody reviews what comments say.
      const after = runCommand(opened, on, command, commentOf(story) === undefined ? track : undefined);
      if (isOpen) left = after.selection;
      else if (isLeftBody && !isWhole) bodySelection = after.selection;
      model = after.document.model;
    }
    if (model === before.document.model) return false;
    refuseForbidden(before.document.model, model, track !== undefined);
    const same = sameStoryOpen(before.document, model);
    const document = same ?? new WordEditingDocument(model);
    const selection = within(document, same ? left : bodySelection);
    this.#state = { bodySelection, ...withValuesShown({ document, selection }, before.document.model) };
    this.#history.push(name, before, this.#state, joins);
    return true;
  }

  undo(): boolean {
    return this.#show(this.#history.undo());
  }

  /** Takes back a step that only showed something, such as what an input method holds. */
  drop(): boolean {
    return this.#show(this.#history.drop());
  }

  redo(): boolean {
    return this.#show(this.#history.redo());
  }

  /** Opens another story of the document, such as a header, with the caret at its beginning. */
  openStory(story: StoryName): void {
    const { document, selection, bodySelection = caretAt(0, 0) } = this.#state;
    if (sameStory(document.story, story)) return;
    const left = document.story.address === 'body' ? selection : bodySelection;
    const isBody = story.address === 'body' && story.part === document.model.part;
    const opened = new WordEditingDocument(document.model, story);
    // The text may have become shorter since.
    const now = within(opened, isBody ? left : caretAt(0, 0));
    this.#state = { document: opened, selection: now, bodySelection: left };
    this.#history.close();
  }

  /** The last two steps are taken back as one, and the next edit goes on with it as with the last. */
  joinSteps(): void {
    this.#history.join();
  }

  /** The next edit begins a new undo step. */
  closeStep(): void {
    this.#history.close();
  }

  /** Has what is tracked stay as in another version: whoever takes back too much would go on unrecorded. */
  trackAsIn(version: WordDocumentModel): void {
    const state = this.#state;
    const track = trackAsIn(version, state.document.model);
    if (track) this.#state = { ...state, ...runCommand(state.document, state.selection, track) };
  }

  #show(state: SessionState | undefined): boolean {
    if (!state) return false;
    const { model } = this.#state.document;
    this.#state = state;
    this.trackAsIn(model);
    return true;
  }
}

/** The review shows every tracked edit. Fails for one that can't be marked, unless somebody agreed to that. */
function recorded(
  before: WordEditingDocument,
  after: EditedDocument,
  track: TrackingStamp,
  { mayStayUnmarked = false, liftsProtection = false }: StepOptions,
): EditedDocument {
  if (liftsProtection || isRecorded(before, after.document, track)) return after;
  const marked = recordedEdit(before, after, track);
  if (marked) return marked;
  if (protectionOf(before.model)) throw protectedError();
  if (!mayStayUnmarked) throw new UnmarkedEditError();
  return after;
}

/** Controls that are bound to data show what the data say now. */
function withValues(model: WordDocumentModel): WordDocumentModel {
  const shown = withBoundTexts(model.package, model.part);
  return shown === model.package ? model : updateDocxText(model, shown);
}

/**
 * What was typed into a control that is bound to data is in these, in all other controls of the same value, and in headers
 * that say it by a field.
 */
function withValuesShown({ document, selection }: SessionState, before: WordDocumentModel): SessionState {
  const { model, story } = document;
  const shown = withSameValues(model.package, model.part, before.package);
  const same = shown === model.package ? model : updateDocxText(model, shown);
  const told = withPropertyFields(same, before.package);
  if (told === model) return { document, selection };
  const followed = new WordEditingDocument(told, story, document);
  const inPlace = ({ paragraph, offset }: WordPosition): WordPosition => {
    const [old, now] = [document, followed].map(each => each.paragraph(paragraph)?.text ?? '');
    // A control before the caret may have become longer.
    const isSame = now!.slice(0, offset) === old!.slice(0, offset);
    return { paragraph, offset: isSame ? offset : Math.max(0, offset + now!.length - old!.length) };
  };
  return {
    document: followed,
    selection: { anchor: inPlace(selection.anchor), focus: inPlace(selection.focus) },
  };
}

/** A document without any text gets a paragraph for the caret, which no undo step takes away. */
function withParagraph(document: WordEditingDocument): WordEditingDocument {
  if (document.paragraphCount > 0) return document;
  const addParagraph: WordCommand = edit => {
    edit.body.children.unshift(emptyParagraph(edit.prefix));
    return undefined;
  };
  return runCommand(document, caretAt(0, 0), addParagraph).document;
}
