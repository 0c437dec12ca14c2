// Find and replace in the whole document: its text, then headers and footers, notes, text boxes, and comments.
import { remembered } from '#core/lists/remembered.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { commentStories, storiesOf } from '#docx/edit/document/all-stories.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { openedStory } from '#docx/edit/document/opened-story.ts';
import { languageAt } from '#docx/edit/document/paragraph-models.ts';
import {
  isBefore,
  type OrderedSelection,
  ordered,
  samePosition,
  type WordPosition,
} from '#docx/edit/document/positions.ts';
import { commentOf, type StoryName, sameStory } from '#docx/edit/document/story-name.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import {
  isDeletedText,
  isReplaceable,
  type ReplacedPlace,
  replacePlace,
  replacePlaces,
} from '#docx/edit/typing/replace-all.ts';
import { BODY } from '#docx/model/addresses.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { SourceRef } from '#docx/model/source-ref.ts';
import { inCapitalsOf } from '#pages/shared/find/capitals.ts';
import type { FindQuery, FindState } from '#pages/shared/find/find-state.ts';
import { type SearchedView, TextFind } from '#pages/shared/find/text-find.ts';
import { isCorrecting, withTypedQuotes } from '#pages/shared/typing/corrections.ts';
import type { WordComments } from '#pages/word/comments/word-comments.ts';
import { idOf } from '#pages/word/objects/object-places.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';
import { findInDiagrams } from './diagram-texts.ts';
import { type EquationStretch, findInEquations, replaceInEquations } from './equation-texts.ts';
import { findInMarks, type MarkStretch, replaceInMarks } from './mark-codes.ts';
import { aroundMatch, objectSigns, replacementOf, searchPattern, unknownCode } from './search-pattern.ts';
import { findIn } from './searched-text.ts';

interface WordMatch {
  readonly story: StoryName;
  readonly start: WordPosition;
  readonly end: WordPosition;
  readonly groups: readonly (string | undefined)[];
  /** Of the paragraph in which it begins: the element and the address. */
  readonly node: LosslessNode;
  readonly id: string;
  /** It stands in the code of a mark for an index. */
  readonly mark?: MarkStretch;
  /** It stands in an equation, whose place it has. */
  readonly letters?: EquationStretch;
  /** It stands in an item of a diagram, whose place it has. */
  readonly item?: string;
}

/** Of a match that goes on in the next paragraph, the end is infinitely far. */
interface MatchOnPage {
  readonly start: number;
  readonly end: number;
}

/** Pages ask for each of their paragraphs whenever they are painted. */
const byParagraph = remembered((matches: readonly WordMatch[]) =>
  Map.groupBy(matches, ({ story, id }) => `${story.part} ${id}`),
);

/** Another record than the document's own, since more is found in it. */
const withMarks = remembered((model: WordDocumentModel) => ({ model }));

const isInOne = ({ start, end }: WordMatch): boolean => start.paragraph === end.paragraph;

type SearchedText = WordRooms &
  SearchedView & {
    readonly commentEditor: WordComments;
    readonly marksText: boolean;
    readonly isExtending: boolean;
  };

export class WordFind extends TextFind<SearchedText, WordMatch> {
  #stories: readonly StoryName[] = [];
  #hasWildcards = false;
  #matchesCase = false;
  /** The match in a comment that was gone to last, and what is selected since. */
  #inComment: { readonly match: WordMatch; readonly place: unknown } | undefined;

  override get state(): FindState | undefined {
    const state = super.state;
    const toggle = () => {
      this.#hasWildcards = !this.#hasWildcards;
      state?.search(state.query);
    };
    const choices = [{ label: tr('Wildcards'), checked: this.#hasWildcards, toggle }];
    return state && { ...state, choices };
  }

  /** Signs in a found text have no meaning of their own. */
  protected override asQuery(selected: string): string {
    this.#hasWildcards = false;
    return selected.replaceAll('^', '^^');
  }

  protected override faultIn(replacement: string): string | undefined {
    const code = unknownCode(replacement);
    return (
      code && tr('“{code}” stands for nothing in a replacement. For the sign ^ itself, type ^^.', { code })
    );
  }

  /** The matches that begin in a paragraph, as pages name it. */
  matchesIn({ part, address }: SourceRef): readonly MatchOnPage[] {
    const found = byParagraph(this.matches).get(`${part} ${address}`) ?? [];
    // An equation or a diagram may hold several.
    const isFirst = ({ letters, item, start }: WordMatch, at: number) =>
      (!letters && item === undefined) || found[at - 1]?.start.offset !== start.offset;
    return found.filter(isFirst).map(match => ({
      start: match.start.offset,
      end: isInOne(match) ? match.end.offset : Number.POSITIVE_INFINITY,
    }));
  }

  protected content(): object {
    const { model } = this.view.session.document;
    return this.view.marksText ? withMarks(model) : model;
  }

  protected place(): unknown {
    return this.view.session.drawnSelection;
  }

  protected wayBack(): () => void {
    const { view } = this;
    const { bodySelection, document, drawnSelection } = view.session;
    const objects = view.objects.all.map(idOf);
    return () => {
      // Where nothing was found, the selected object and its points stay as they are.
      if (this.place() === drawnSelection) return;
      // The search may have led through the text, in which one goes on after a header.
      view.session.openStory({ part: document.model.part, address: BODY });
      view.session.select(bodySelection);
      view.session.openStory(document.story);
      view.select(drawnSelection);
      if (objects.length > 0) view.objects.choose(objects);
    };
  }

  protected find(query: FindQuery): readonly WordMatch[] {
    this.#matchesCase = query.matchCase || this.#hasWildcards;
    const pattern = searchPattern({ ...query, wildcards: this.#hasWildcards });
    if (!pattern) return [];
    const { document } = this.view.session;
    this.#stories = [...storiesOf(document.model), ...commentStories(document.model)];
    return this.#stories.flatMap(story => {
      const opened = openedStory(document, story);
      const inMarks = this.view.marksText ? findInMarks(opened.paragraphs, pattern) : [];
      const inText = findIn(opened.paragraphs, pattern, /\^(?:p|13)/i.test(query.text)).filter(
        ({ start, end }) => isOneHolder(opened, start.paragraph, end.paragraph),
      );
      const seen = [...inText, ...findInEquations(opened.paragraphs, pattern)].filter(
        found => !this.replaces || !isDeleted(opened, found),
      );
      // What diagrams say is changed in them: only there it can be seen whether it still fits.
      const inDiagrams = this.replaces ? [] : findInDiagrams(opened, pattern);
      return inOrder([...seen, ...inDiagrams, ...inMarks]).map(found => ({
        ...found,
        ...opened.paragraphs[found.start.paragraph]!,
        story,
      }));
    });
  }

  protected isAhead({ story, start }: WordMatch): boolean {
    const { selection, session } = this.view;
    const placeOf = (sought: StoryName) => this.#stories.findIndex(each => sameStory(each, sought));
    const stories = placeOf(story) - placeOf(session.document.story);
    if (stories !== 0) return stories > 0;
    return !isBefore(start, ordered(selection).start);
  }

  protected show(match: WordMatch): void {
    const { story, start, end } = match;
    const comment = commentOf(story);
    if (comment !== undefined) {
      this.view.commentEditor.reveal(comment);
      this.#inComment = { match, place: this.place() };
      return;
    }
    const { session, isExtending } = this.view;
    const { anchor } = session.drawnSelection;
    // After F8, the search selects up to what it finds.
    const isFurther = isExtending && !this.replaces && sameStory(story, session.document.story);
    session.openStory(story);
    if (isFurther) this.view.select({ anchor, focus: isBefore(start, anchor) ? start : end });
    else this.view.select({ anchor: start, focus: end });
  }

  protected isShown({ story, start, end }: WordMatch): boolean {
    const { selection, session } = this.view;
    if (commentOf(story) !== undefined) {
      const { match, place } = this.#inComment ?? {};
      return (
        place === this.place() &&
        match !== undefined &&
        sameStory(match.story, story) &&
        samePosition(match.start, start)
      );
    }
    const selected = ordered(selection);
    return (
      sameStory(story, session.document.story) &&
      samePosition(start, selected.start) &&
      samePosition(end, selected.end)
    );
  }

  protected replaceOne(match: WordMatch, typed: string): void {
    const { story } = match;
    const place = this.#replaced(match, typed);
    if (losesObjects(place)) {
      this.view.host.notify(tr('This match stays: its pictures or notes would be lost.'));
      return;
    }
    const { mark, letters } = place;
    if (mark) this.view.editOnce(tr('Replace'), replaceInMarks([{ ...place, mark }]));
    else if (letters && commentOf(story) === undefined)
      this.view.editOnce(tr('Replace'), replaceInEquations([{ ...place, letters }]));
    else if (commentOf(story) === undefined)
      this.view.editOnce(tr('Replace'), replacePlace(place, place.text, place.around));
    else this.view.editStories(tr('Replace'), [{ story, command: replaceFound([place]) }]);
  }

  protected replaceEach(matches: readonly WordMatch[], typed: string): number {
    const replaceable = matches.filter(
      match =>
        match.letters ||
        !isInOne(match) ||
        isReplaceable(match.node, { start: match.start.offset, end: match.end.offset }),
    );
    const places = replaceable
      .map(match => ({ ...this.#replaced(match, typed), story: match.story }))
      .filter(place => !losesObjects(place));
    const edits = Array.from(
      Map.groupBy(places, ({ story }) => story),
      ([story, found]) => ({ story, command: replaceFound(found) }),
    );
    if (!this.view.editStories(tr('Replace All'), edits)) return 0;
    // What was selected may have been replaced.
    const { start } = ordered(this.view.selection);
    this.view.select({ anchor: start, focus: start });
    return places.length;
  }

  #replaced({ groups, story, start, end, mark, letters }: WordMatch, typed: string): FoundPlace {
    const set =
      !mark && !letters && /["']/.test(typed) && isCorrecting()
        ? this.#withQuotes(typed, story, start)
        : typed;
    const own = replacementOf(set, groups, this.#hasWildcards);
    const text = this.#matchesCase ? own : inCapitalsOf(groups[0] ?? '', own);
    const around = aroundMatch(set, groups, this.#hasWildcards);
    if (mark || letters)
      return {
        start,
        end,
        text: around?.join(groups[0] ?? '') ?? text,
        ...(mark && { mark }),
        ...(letters && { letters }),
      };
    return { start, end, text, around };
  }

  #withQuotes(typed: string, story: StoryName, at: WordPosition): string {
    const document = openedStory(this.view.session.document, story);
    const before = document.paragraph(at.paragraph)!.text.slice(0, at.offset);
    return withTypedQuotes(typed, before, languageAt(document, at));
  }

  /** The marks of the last search go also where nothing else on the pages changes. */
  protected override go(index: number): void {
    super.go(index);
    this.view.pages.surface.repaint();
  }

  protected override close(): void {
    super.close();
    this.view.pages.surface.repaint();
  }
}

interface FoundPlace extends ReplacedPlace {
  readonly mark?: MarkStretch;
  readonly letters?: EquationStretch;
}

const replaceFound =
  (found: readonly FoundPlace[]): WordCommand =>
  edit => {
    replaceInMarks(found.flatMap(place => (place.mark ? [{ ...place, mark: place.mark }] : [])))(edit);
    replaceInEquations(found.flatMap(place => (place.letters ? [{ ...place, letters: place.letters }] : [])))(
      edit,
    );
    return replacePlaces(found.filter(({ mark, letters }) => !mark && !letters))(edit);
  };

/** As they stand in the text: a mark has no width there. */
const inOrder = <Found extends OrderedSelection>(found: readonly Found[]): readonly Found[] =>
  found.toSorted((a, b) => (isBefore(a.start, b.start) ? -1 : isBefore(b.start, a.start) ? 1 : 0));

/** Parts of a match that are put elsewhere go there as text: the objects in them can't. */
const losesObjects = ({ text, around }: ReplacedPlace): boolean =>
  objectSigns.test(around ? around.join('') : text);

/** A match doesn't reach from one cell into another, or out of a table. */
function isOneHolder(document: WordEditingDocument, from: number, to: number): boolean {
  for (let paragraph = from; paragraph < to; paragraph++)
    if (document.parentOf(paragraph) !== document.parentOf(paragraph + 1)) return false;
  return true;
}

/** Whether some of a match was deleted while changes were tracked. */
const isDeleted = ({ paragraphs }: WordEditingDocument, { start, end }: OrderedSelection): boolean =>
  paragraphs.slice(start.paragraph, end.paragraph + 1).some(({ node, text }, at) =>
    isDeletedText(node, {
      start: at === 0 ? start.offset : 0,
      end: start.paragraph + at === end.paragraph ? end.offset : text.length,
    }),
  );
