// Runs edits on the open document, tracked where changes are, and says what F4 repeats.
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import { protectionOf } from '#docx/edit/review/protection/protection.ts';
import { tracksChanges } from '#docx/edit/review/track-setting.ts';
import { UnmarkedEditError } from '#docx/edit/review/unmarked-edit.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { StepOptions, StoryEdit } from '#docx/editor/editor-session.ts';
import { isRepeatable, runInTexts, runRecord, stepName } from '#docx/editor/run-record.ts';
import { paneHasKeyboard } from '#pages/shared/editor/pane-keyboard.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { newStamp } from './reviewing.ts';

/** What F4 does next: nothing behind a step that can't be repeated, rather than an older one. */
function repeatedAs(record: WordEditRecord): WordEditRecord | undefined {
  if (record.op === 'create_style') return { op: 'apply_style', style: record.name };
  return isRepeatable(record) ? record : undefined;
}

/** How long the frame waits for the next change before it shows the last one: for the next key, longer. */
export const pauseMs = 60;
export const typingPauseMs = 300;

/** How a step of the session is tracked. */
type TrackingStep = Pick<StepOptions, 'track' | 'mayStayUnmarked'>;

/** Edits that mean the whole document: whoever is elsewhere than the caret stays there. */
const meansAll = (record: WordEditRecord): boolean =>
  ofDocument.has(record.op) || ('everywhere' in record && record.everywhere === true);

const ofDocument: ReadonlySet<WordEditRecord['op']> = new Set([
  'number_headings',
  'track_changes',
  'track_formatting',
  'track_moves',
  'set_theme',
  'set_properties',
  'set_page_color',
  'set_watermark',
  'set_hyphenation',
  'differ_even_pages',
  'link_styles',
  'change_style',
  'protect',
  'unprotect',
]);

/** Edits that mean the text of selected boxes, and not that behind them. */
const formatsText: ReadonlySet<WordEditRecord['op']> = new Set([
  'format_text',
  'format_paragraphs',
  'clear_formatting',
  'apply_style',
]);

/** What the view shows anew: after an edit, the frame at the next pause of that length. */
interface Followed {
  edit(pauseMs: number): void;
  selection(): void;
}

export class WordEdits {
  readonly #view: WordWriting;
  readonly #followed: Followed;

  constructor(view: WordWriting, followed: Followed) {
    this.#view = view;
    this.#followed = followed;
  }

  /** Runs a command as an undo step with this name, and shows what it did. Unless it joins others, it can be repeated. */
  edit(name: string, command: WordCommand, step: Pick<StepOptions, 'joins' | 'moves'> = {}): void {
    if (step.joins === undefined && !this.#view.objects.shown)
      this.#view.repeatBy(name, () => this.edit(name, command));
    this.editOnce(name, command, step);
  }

  /** Runs an edit of the engine's table, on what is selected where the record names no place. */
  apply(record: WordEditRecord): void {
    const again = this.#view.objects.shown ? undefined : repeatedAs(record);
    if (again) this.#view.repeatBy(stepName(again), () => this.apply(again));
    else this.#view.forgetRepeated();
    const texts = formatsText.has(record.op) ? this.#view.objects.texts : [];
    if (texts.length > 0) {
      this.#run(({ track }) => runInTexts(this.#view.session, record, texts, track), pauseMs);
      return;
    }
    const run = () => this.#run(step => runRecord(this.#view.session, record, step) !== undefined, pauseMs);
    const caret = this.#view.textPosition(this.#view.session.drawnSelection.focus);
    const isOfAll = meansAll(record) || this.#view.session.drawnSelection.whole;
    const isElsewhere = isOfAll && !this.#view.pages.isInSight(caret, this.#view.nearPage);
    if (isElsewhere) this.#view.pages.keepingSight(run);
    else run();
  }

  /** As `edit`, for a command that means one place of the document as it is now. Answers whether it could be run. */
  editOnce(
    name: string,
    command: WordCommand,
    step: Pick<StepOptions, 'joins' | 'on' | 'labelsLater' | 'moves'> = {},
  ): boolean {
    this.#view.forgetRepeatedBefore(name);
    const labelsLater = step.joins === 'typing';
    return this.#run(
      tracking => this.#view.session.run(name, command, { labelsLater, ...step, ...tracking }),
      step.joins === undefined ? pauseMs : typingPauseMs,
    );
  }

  /** As `editOnce`, in several stories at once. */
  editStories(name: string, edits: readonly StoryEdit[], joins?: string): boolean {
    this.#view.forgetRepeatedBefore(name);
    return this.#run(({ track }) => this.#view.session.runInStories(name, edits, track, joins), pauseMs);
  }

  #run(work: (step: TrackingStep) => boolean, pause: number, mayStayUnmarked = false): boolean {
    if (this.#view.refusesEdits()) return false;
    let isDone = true;
    const { model } = this.#view.session.document;
    const isTracked = tracksChanges(model) || protectionOf(model) === 'trackedChanges';
    const track = isTracked ? newStamp() : undefined;
    try {
      if (work(track ? { track, mayStayUnmarked } : {})) this.#followed.edit(pause);
      else this.#followed.selection();
    } catch (error) {
      isDone = false;
      // What can't be done is told in passing: a question for each key would be worse than none.
      if (error instanceof UnmarkedEditError) void this.#askUnmarked(() => this.#run(work, pause, true));
      else if (error instanceof UserFacingError) this.#view.host.notify(error.message);
      else void this.#view.host.showError(error);
    }
    // Whoever clicked in the ribbon goes on typing in the text.
    if (!this.#view.find.isOpen && !paneHasKeyboard()) this.#view.focus();
    return isDone;
  }

  /** Some edits have no record in the file: whoever reviews the document wouldn't see them. */
  async #askUnmarked(edit: () => void): Promise<void> {
    const chosen = await this.#view.host.ask({
      message: tr('This won’t be marked as a change. Make it all the same?'),
      detail: tr('Whoever reviews the document won’t see it among the tracked changes, and can’t reject it.'),
      buttons: [tr('Change Without Marking'), tr('Cancel')],
    });
    if (chosen === 0) edit();
  }
}
