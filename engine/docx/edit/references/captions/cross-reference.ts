// References to headings, captions, numbered paragraphs, notes and bookmarks.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { textBody } from '#docx/edit/document/text-body.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import { referenceBookmark } from '#docx/edit/references/bookmark-ranges.ts';
import { bookmarkNames } from '#docx/edit/references/bookmarks.ts';
import { paragraphHeadingLevel } from '#docx/edit/references/contents/heading-levels.ts';
import { captionsOf, plain } from '#docx/edit/references/listed/captions.ts';
import { boxedParagraphs } from '#docx/edit/references/listed/paragraph-fields.ts';
import { bookmarkNamed } from '#docx/edit/references/results/bookmark-texts.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { paragraphText } from '#docx/edit/text/inline-items.ts';
import { keptText } from '#docx/edit/text/kept-text.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { noteReferenceOf } from '#docx/model/addresses.ts';
import { noteText } from '#docx/views/object-names.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { fieldRuns } from './insert-caption.ts';

/** What can be referred to. Captions go by their label. */
export type TargetKind = 'numbered' | 'heading' | 'bookmark' | 'footnote' | 'endnote' | 'caption';

/**
 * The offsets count in the text of the paragraph, or with `box` in that of the boxed one, and
 * `end` is the place behind the last character.
 */
export interface ReferenceTarget {
  readonly kind: TargetKind;
  /** As a list shows it. */
  readonly shown: string;
  /**
   * An index into the paragraphs of `textBody`, so a target holds only as long as that text has
   * the same paragraphs.
   */
  readonly paragraph: number;
  /** The text that a reference gives; of a note its mark. */
  readonly start: number;
  readonly end: number;
  /** Of a caption: where its number stands, and whose numbers it counts among. */
  readonly number?: { readonly start: number; readonly end: number };
  readonly label?: string;
  /** Of a caption in a text box at the paragraph: its number among the paragraphs there. */
  readonly box?: number;
  readonly bookmark?: string;
}

/** All of the text that a reference may lead to, from wherever it stands. */
export function referenceTargets(open: WordEditingDocument): readonly ReferenceTarget[] {
  const document = textBody(open);
  const styles = stylesOf(document.model);
  const found = document.paragraphs.flatMap(({ node, text }, paragraph): ReferenceTarget[] => {
    const shown = plain(keptText(node));
    // Text of which nothing is kept gives no target. A paragraph that was empty anyway goes on, as
    // its marker alone can still be listed.
    if (shown === '' && plain(text) !== '') return [];
    const model = paragraphModel(document, paragraph);
    const marker = model?.runs.find(run => run.numberingMarker)?.text.trim();
    const whole = { paragraph, start: 0, end: text.length };
    // Level 0 stands for no heading, which leaves empty headings out of the list.
    const level = shown === '' ? 0 : paragraphHeadingLevel(styles, node);
    const notes = (model?.runs ?? []).flatMap(
      ({ noteReference, display, source, revision }): ReferenceTarget[] => {
        const { kind } = noteReferenceOf(source.address) ?? {};
        const start = source.offset;
        // A note's mark takes up one character, so its target runs from `start` to `start + 1`.
        // Marks in a tracked change are passed over.
        if (!noteReference || !kind || start === undefined || revision) return [];
        const says = noteText(source.address, document.model.notes) ?? shown;
        return [{ kind, shown: `${display ?? ''} ${says}`.trim(), paragraph, start, end: start + 1 }];
      },
    );
    // One paragraph may give several targets: “Scope” at level 2 with the marker “2.1” is listed
    // as numbered, “2.1 Scope”, and as a heading, indented by two spaces.
    return [
      ...(marker ? [{ kind: 'numbered' as const, shown: `${marker} ${shown}`.trim(), ...whole }] : []),
      ...(level > 0
        ? [
            {
              kind: 'heading' as const,
              shown: `${'  '.repeat(level - 1)}${marker ? `${marker} ` : ''}${shown}`,
              ...whole,
            },
          ]
        : []),
      ...notes,
    ];
  });
  // The stretch is the whole caption paragraph; `partOf` narrows it by `number` once it is known
  // what the reference shows.
  const captions = captionsOf(document).map(
    ({ paragraph, label, start, end, text, box }): ReferenceTarget => ({
      kind: 'caption',
      shown: text,
      paragraph,
      start: 0,
      end: textAt(document, paragraph, box).length,
      number: { start, end },
      label,
      ...(box !== undefined && { box }),
    }),
  );
  // Names that begin with a low line are not among these, so the `_Ref` and `_Toc` marks made for
  // references and headings stay out of the list.
  const bookmarks = bookmarkNames(document).flatMap((bookmark): ReferenceTarget[] => {
    const place = bookmarkNamed(document, bookmark);
    return place ? [{ kind: 'bookmark', shown: bookmark, ...place, bookmark }] : [];
  });
  return [...found, ...captions, ...bookmarks];
}

export type ReferenceShows =
  'text' | 'page' | 'position' | 'number' | 'numberAlone' | 'numberFull' | 'labelAndNumber' | 'captionText';

/**
 * What has no entry adds no switch: the parts of a caption are chosen by the stretch that the
 * bookmark covers.
 */
const SWITCHES: Readonly<Partial<Record<ReferenceShows, string>>> = {
  number: ' \\r',
  numberAlone: ' \\n',
  numberFull: ' \\w',
  position: ' \\p',
};

/** The bookmark by which references find a target of the text, made where there is none. */
export function nameTarget(edit: WordEdit, target: ReferenceTarget, shows: ReferenceShows): string {
  const text = textBody(edit.document);
  const { start, end } = partOf(text, target, shows);
  // A bookmark may mark a mere place, but any other target needs text for its new bookmark to
  // surround.
  if (start === end && !target.bookmark) throw new UserFacingError(tr('There is no text to refer to.'));
  const { paragraph, box } = target;
  return target.bookmark ?? referenceBookmark(edit, { text, paragraph, start, end, box });
}

/** Puts a reference at the selection; its text comes with an update. `known` names a target of another part. */
export const insertReference =
  (target: ReferenceTarget, shows: ReferenceShows, isLinked = true, known?: string): WordCommand =>
  edit => {
    // The name comes before the field goes in, since the target's offsets count in the text
    // without it.
    const name = known ?? nameTarget(edit, target, shows);
    const isNote = target.kind === 'footnote' || target.kind === 'endnote';
    const field = shows === 'page' ? 'PAGEREF' : isNote ? 'NOTEREF' : 'REF';
    // The number of a caption is text under its own bookmark, while the switch would ask for the
    // paragraph's list number.
    const asked = target.kind === 'caption' && shows === 'number' ? '' : (SWITCHES[shows] ?? '');
    // A heading by its full number gives `REF name \w \h`. A note keeps only the switch for its
    // position, so the same choice gives `NOTEREF name \h`.
    const code = `${field} ${name}${isNote && shows !== 'position' ? '' : asked}${isLinked ? ' \\h' : ''}`;
    const content = fieldRuns(code, ' ', edit.prefix);
    return { anchor: replaceWith(edit, edit.range, [{ content }]).caret };
  };

function textAt({ paragraphs }: WordEditingDocument, paragraph: number, box: number | undefined): string {
  const { node, text } = paragraphs[paragraph]!;
  return box === undefined ? text : paragraphText(boxedParagraphs(node)[box]!);
}

/** Of a caption, references may give a part. */
function partOf(
  document: WordEditingDocument,
  { paragraph, start, end, number, box }: ReferenceTarget,
  shows: ReferenceShows,
): { readonly start: number; readonly end: number } {
  // Only captions have a number; other targets are referred to whole.
  if (!number) return { start, end };
  const text = textAt(document, paragraph, box);
  if (shows === 'number') return number;
  if (shows === 'labelAndNumber') return { start, end: number.end };
  if (shows !== 'captionText') return { start, end };
  // In “Figure 3: Sales” the number is 7 to 8 and the label with it 0 to 8. The pattern takes “:
  // ”, so the caption's text is 10 to 15. It matches even where no separator follows; with nothing
  // behind the number the stretch is empty, and `nameTarget` refuses it.
  const from = /^[\s.:–-]*/.exec(text.slice(number.end))![0].length;
  return { start: number.end + from, end };
}
