// Where the link under the mouse leads, and how to follow it.
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import type { WordPosition } from '#docx/edit/document/positions.ts';
import { shownShortcut } from '#pages/shared/commands/shortcuts.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';
import type { ReviewNote } from './review-note.ts';

/**
 * Gives one note at most, for the run that covers the offset. The link object serves as `of`, so
 * the card stays still while the mouse moves along one link.
 */
export function linkNotes(
  { session }: WordEditor,
  { paragraph, offset }: WordPosition,
): readonly ReviewNote[] {
  const link = paragraphModel(session.document, paragraph)?.runs.find(
    ({ source: { offset: start = -1 }, text, numberingMarker }) =>
      !numberingMarker && start <= offset && offset < start + text.length,
  )?.hyperlink;
  if (!link) return [];
  const { uri, anchor, tooltip } = link;
  // A tooltip wins over the address, and the address over a bookmark. Bookmarks that begin with an
  // underscore get a general description instead of their name.
  const target = tooltip ?? uri ?? (anchor?.startsWith('_') ? tr('A place in this document') : anchor);
  const keys = shownShortcut('Mod+Click') ?? '';
  return [{ of: link, author: target ?? '', text: tr('{keys} to follow the link', { keys }) }];
}
