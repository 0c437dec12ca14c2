// Two versions of a document as one, whose tracked changes lead from the first to the second.
import type { OfficePackage } from '#core/package/office-package.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import type { StoryName } from '#docx/edit/document/story-name.ts';
import { writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { resolveAll } from '#docx/edit/review/accept-reject.ts';
import { protectionOf } from '#docx/edit/review/protection.ts';
import { setSetting } from '#docx/edit/review/track-setting.ts';
import { packageForSave } from '#docx/edit/save/package-for-save.ts';
import { runCommand, type WordCommand } from '#docx/edit/session/run-command.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { ObjectSigns } from './object-signs.ts';
import { pairedHeaders, pairedNotes } from './paired-stories.ts';
import { ChangePlan, type CompareOptions, type NotePair } from './plan-changes.ts';
import { ComparedSide } from './side.ts';
import { type Signatures, signedBy } from './signatures.ts';
import { writeChanges } from './write-changes.ts';

/** Told how far the work is, from 0 to 1. */
export type Progress = (share: number) => void;

/**
 * The new document, whose changes are all under one name; nothing when both say the same. Fails where either can't be
 * read as a Word document.
 */
export function compareDocuments(
  original: Uint8Array,
  revised: Uint8Array,
  track: TrackingStamp,
  options: CompareOptions = {},
  progress: Progress = () => {},
): Uint8Array | undefined {
  const from = acceptedForm(original);
  progress(0.2);
  const to = acceptedForm(revised);
  progress(0.4);
  const comparison = new Comparison(from, to.model, options, signedBy(track), track);
  comparison.compareAll(progress);
  const { model } = comparison;
  if (model === from.model) return undefined;
  return packageForSave(model.package, model.part, from.package).toBytesView();
}

/** Turns one document into the other, story by story. */
class Comparison {
  /** The original, with all changes so far. */
  model: WordDocumentModel;
  readonly #revised: WordDocumentModel;
  readonly #options: CompareOptions;
  readonly #signatures: Signatures;
  readonly #track: TrackingStamp;
  readonly #signs = new ObjectSigns();

  constructor(
    original: WordEditingDocument,
    revised: WordDocumentModel,
    options: CompareOptions,
    signatures: Signatures,
    track: TrackingStamp,
  ) {
    this.model = original.model;
    this.#revised = revised;
    this.#options = options;
    this.#signatures = signatures;
    this.#track = track;
  }

  compareAll(progress: Progress): void {
    const original = this.model;
    const marks = this.#compare();
    progress(0.8);
    if (this.#options.headers !== false)
      for (const pair of pairedHeaders(original, this.#revised)) this.#compare(pair.original, pair.revised);
    if (this.#options.notes !== false)
      for (const pair of pairedNotes(original, this.#revised, marks))
        this.#compare(pair.original, pair.revised);
    progress(1);
  }

  /** Of the bodies unless stories are named. Answers the marks of notes that both texts have. */
  #compare(own?: StoryName, theirs?: StoryName): readonly NotePair[] {
    const document = new WordEditingDocument(this.model, own);
    const original = new ComparedSide(document, this.#signs);
    const revised = new ComparedSide(new WordEditingDocument(this.#revised, theirs), this.#signs);
    const plan = new ChangePlan(original, revised, this.#options);
    if (plan.changes.length > 0) {
      const write = writeChanges(plan, original, revised, this.#signatures);
      this.model = runCommand(document, caretAt(0, 0), write, this.#track).document.model;
    }
    return plan.notes;
  }
}

/** A document as it reads once all of its changes are accepted. Anybody may edit what is made of it. */
function acceptedForm(source: Uint8Array | OfficePackage): WordEditingDocument {
  const document = new WordEditingDocument(parseDocx(source));
  const open = protectionOf(document.model)
    ? runCommand(document, caretAt(0, 0), unprotected).document
    : document;
  return runCommand(open, caretAt(0, 0), resolveAll('accept')).document;
}

const unprotected: WordCommand = edit => {
  setSetting(writeMainPart(edit, 'settings'), 'documentProtection', undefined);
  return undefined;
};
