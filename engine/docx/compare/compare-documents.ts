// Two versions of a document as one, whose tracked changes lead from the first to the second.
import { inEditionOf } from '#core/package/edition.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import type { StoryName } from '#docx/edit/document/story-name.ts';
import { writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { withChangesUnbound } from '#docx/edit/references/bindings/bound-texts.ts';
import { updateCitations } from '#docx/edit/references/citations/citations.ts';
import { citingStories } from '#docx/edit/references/citations/cited-sources.ts';
import {
  areBibliographiesAsWritten,
  updateBibliographies,
} from '#docx/edit/references/contents/update-contents.ts';
import { protectionOf } from '#docx/edit/review/protection/protection.ts';
import { resolveAll } from '#docx/edit/review/resolving/accept-reject.ts';
import { setSetting } from '#docx/edit/review/track-setting.ts';
import { packageForSave } from '#docx/edit/save/package-for-save.ts';
import { runCommand, type WordCommand } from '#docx/edit/session/run-command.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import type { NotePair } from './changes.ts';
import { ObjectSigns } from './paragraphs/object-signs.ts';
import { ChangePlan, type CompareOptions } from './plan-changes.ts';
import { bringChangesAlong } from './reviewers/changes-along.ts';
import { partedAs } from './reviewers/parted-paragraphs.ts';
import { withSameHalves } from './reviewers/parted-untracked.ts';
import { movesOf, rejoined } from './reviewers/rejoined-moves.ts';
import { ComparedSide } from './side.ts';
import { addBookmarks, bookmarksInText } from './whole-document/new-bookmarks.ts';
import { addHeaders, changePages } from './whole-document/paired-sections.ts';
import { pairedBoxes, pairedHeaders, pairedNotes } from './whole-document/paired-stories.ts';
import { withStylesOf } from './whole-document/same-styles.ts';
import { withTablesOf } from './whole-document/same-tables.ts';
import { takingNames } from './whole-document/taken-names.ts';
import { writeChanges } from './write-changes.ts';

/** Told how far the work is, from 0 to 1. */
export type Progress = (share: number) => void;

/**
 * The new document, whose changes are all under one name; nothing when both say the same. Fails where either can't be
 * read as a Word document.
 */
export const compareDocuments = (
  original: Uint8Array,
  revised: Uint8Array,
  track: TrackingStamp,
  options: CompareOptions = {},
  progress: Progress = () => {},
): Uint8Array | undefined => compared(acceptedForm, original, revised, track, options, progress);

/** The same for two copies that hold changes of several people, which stay theirs. */
export const combineDocuments = (
  original: Uint8Array,
  copy: Uint8Array,
  track: TrackingStamp,
  options: CompareOptions = {},
  progress: Progress = () => {},
): Uint8Array | undefined => compared(editableForm, original, copy, track, options, progress);

/**
 * Both exports end up here and differ only in `form`: `acceptedForm` settles the changes a
 * document already holds before anything is compared, while `editableForm` keeps them. `progress`
 * hears 0.2 once the original is read and 0.4 once both sides are prepared; `compareAll` reports
 * 0.8 and 1.
 */
function compared(
  form: (source: OfficePackage | Uint8Array) => WordEditingDocument,
  original: Uint8Array,
  revised: Uint8Array,
  track: TrackingStamp,
  options: CompareOptions,
  progress: Progress,
): Uint8Array | undefined {
  const opened = form(original);
  progress(0.2);
  // The second file is brought to the edition of the first before it is parsed, so the original
  // has to be opened first.
  const copy = form(inEditionOf(opened.package, new OfficePackage(revised)));
  // Each side is parted against the other as opened, not against an already parted one. `opened`
  // itself is kept, because the checks and the save below measure against it.
  const [from, read] = withSameHalves(partedAs(opened, copy), partedAs(copy, opened), track);
  const named = runCommand(read, caretAt(0, 0), bookmarksInText).document;
  // These steps prepare the revised side and pass no tracking stamp. Only its model goes on from
  // here, as the text to compare with; the result grows out of `from`.
  const to = runCommand(named, caretAt(0, 0), withTablesOf(from)).document;
  progress(0.4);
  const comparison = new Comparison(from, to.model, options, track);
  comparison.compareAll(progress);
  // This compares identity, not content: any step that replaced the model without need would turn
  // two equal documents into a result. As `opened` is already the output of `form`, accepting old
  // changes or lifting protection doesn't count as a difference.
  if (comparison.model === opened.model) return undefined;
  // Asked of the original as opened, not of the merged text. It comes after the check above, so
  // renewed citations alone never make a result.
  if (areBibliographiesAsWritten(opened)) comparison.renewCitations();
  const { model } = comparison;
  const written = withChangesUnbound(model.package, model.part);
  return packageForSave(written, model.part, opened.package).toBytesView();
}

/** Turns one document into the other, story by story. */
class Comparison {
  /** The original, with all changes so far. */
  model: WordDocumentModel;
  readonly #revised: WordDocumentModel;
  readonly #options: CompareOptions;
  readonly #track: TrackingStamp;
  /**
   * One instance serves both sides of each story, and also the sides built again after changes, so
   * all of them work from the same signs.
   */
  readonly #signs = new ObjectSigns();

  constructor(
    original: WordEditingDocument,
    revised: WordDocumentModel,
    options: CompareOptions,
    track: TrackingStamp,
  ) {
    this.model = original.model;
    this.#revised = revised;
    this.#options = options;
    this.#track = track;
  }

  /**
   * Styles, pages and headers come first, then boxes, the body, headers' text and notes. An option
   * is off only when it is exactly `false`: with `{}` everything runs, and with `{ headers: false
   * }` boxes, body and notes are still compared.
   */
  compareAll(progress: Progress): void {
    const { formatting, headers } = this.#options;
    if (formatting !== false) {
      this.#run(withStylesOf(this.#revised));
      this.#run(changePages(this.#revised, this.#track));
    }
    if (headers !== false) this.#run(addHeaders(this.#revised));
    // Boxes are named by places in the text around them, which its own changes move.
    for (const pair of pairedBoxes(this.model, this.#revised)) this.#compare(pair.original, pair.revised);
    // Taken after headers were added but before the body changes. `this.model` is replaced by the
    // next call, while headers and notes are still paired by this earlier state.
    const original = this.model;
    // The body has to come before the notes, as `pairedNotes` needs the marks it returns.
    const marks = this.#compare();
    progress(0.8);
    if (headers !== false)
      for (const pair of pairedHeaders(original, this.#revised)) this.#compare(pair.original, pair.revised);
    if (this.#options.notes !== false)
      for (const pair of pairedNotes(original, this.#revised, marks))
        this.#compare(pair.original, pair.revised);
    progress(1);
  }

  /** Numbers count what both copies cite, and the bibliography names the sources of both. */
  renewCitations(): void {
    // Each call starts from the current model, so the results add up. Unlike `#run`, it passes no
    // stamp.
    const renew = (command: WordCommand, story?: StoryName) => {
      const document = new WordEditingDocument(this.model, story);
      this.model = runCommand(document, caretAt(0, 0), command).document.model;
    };
    for (const story of citingStories(this.model)) renew(updateCitations, story);
    renew(updateBibliographies);
  }

  /**
   * The result replaces `this.model` whole, so a `document` handed in must be built from the
   * current model; an older one would lose the steps made since.
   */
  #run(command: WordCommand, document = new WordEditingDocument(this.model), track = this.#track): void {
    this.model = runCommand(document, caretAt(0, 0), command, track).document.model;
  }

  /** Of the bodies unless stories are named. Answers the marks of notes that both texts have. */
  #compare(own?: StoryName, theirs?: StoryName): readonly NotePair[] {
    const document = new WordEditingDocument(this.model, own);
    const original = new ComparedSide(document, this.#signs);
    const revised = new ComparedSide(new WordEditingDocument(this.#revised, theirs), this.#signs);
    const plan = new ChangePlan(original, revised, this.#options);
    const write = takingNames(plan.changes, writeChanges(plan, original, revised, this.#track));
    const name = addBookmarks(plan, original);
    // Without changes the model stays the same object, which `compared` relies on. The note pairs
    // are returned all the same, since notes can differ under an equal text.
    if (plan.changes.length === 0) return plan.notes;
    // `name` runs only where `write` answers null or undefined, and within the same command.
    this.#run(edit => write(edit) ?? name(edit), document);
    // The moves are read from the revised side, which stays as it is, but the merged side is built
    // anew each round because the previous join may have replaced the model. A join is signed by
    // `move.by`, not by the comparison's own stamp.
    for (const move of movesOf(revised)) {
      const combined = new ComparedSide(new WordEditingDocument(this.model, own), this.#signs);
      const join = rejoined(combined, move);
      if (join) this.#run(join, combined.document, move.by);
    }
    // Built once more, so that this last step sees the text with its moves joined.
    const combined = new ComparedSide(new WordEditingDocument(this.model, own), this.#signs);
    this.#run(bringChangesAlong(combined, this.#track), combined.document);
    return plan.notes;
  }
}

/** A document as it reads once all of its changes are accepted. */
const acceptedForm = (source: OfficePackage | Uint8Array): WordEditingDocument =>
  runCommand(editableForm(source), caretAt(0, 0), resolveAll('accept')).document;

/** Anybody may edit what is made of it. */
function editableForm(source: OfficePackage | Uint8Array): WordEditingDocument {
  // Takes bytes for the original and an `OfficePackage` for the revised copy. `acceptedForm`
  // builds on this too, so protection is gone before changes are accepted.
  const document = new WordEditingDocument(parseDocx(source));
  return protectionOf(document.model) ? runCommand(document, caretAt(0, 0), unprotected).document : document;
}

/**
 * Touches the settings part alone, so the caret it is run with makes no difference.
 */
const unprotected: WordCommand = edit => {
  setSetting(writeMainPart(edit, 'settings'), 'documentProtection', undefined);
  return undefined;
};
