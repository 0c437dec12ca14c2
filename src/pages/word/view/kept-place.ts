// Where somebody reads and writes, found again when the document was read anew: others may have changed it anywhere.
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordPosition, WordSelection } from '#docx/edit/document/positions.ts';
import type { WordEditorSession } from '#docx/editor/editor-session.ts';
import { positionAt } from '#docx/layout/places/pointed-text.ts';
import type { TextPosition } from '#docx/layout/places/text-places.ts';
import { BODY } from '#docx/model/addresses.ts';
import { followOffset, followParagraph } from '#pages/shared/editor/follow-text.ts';
import type { PageView } from '#pages/word/pages/page-view.ts';

const textsOf = ({ paragraphs }: WordEditingDocument) => paragraphs.map(({ text }) => text);

const bodyOf = (document: WordEditingDocument) =>
  document.story.address === BODY ? document : new WordEditingDocument(document.model);

/** Opens the story that was open, and selects in it what was selected. */
export function takeSelection(session: WordEditorSession, before: WordEditorSession): void {
  const { story } = before.document;
  session.select(followed(before.bodySelection, bodyOf(before.document), session.document));
  if (story.address === BODY) return;
  try {
    session.openStory(story);
  } catch {
    // The header or note is gone: who wrote in it goes on in the text.
    return;
  }
  session.select(followed(before.selection, before.document, session.document));
}

/** A selection in the story that `old` and `now` have open. */
export function followed(
  { anchor, focus }: WordSelection,
  old: WordEditingDocument,
  now: WordEditingDocument,
): WordSelection {
  const [before, after] = [textsOf(old), textsOf(now)];
  const follow = ({ paragraph, offset }: WordPosition): WordPosition => {
    const index = followParagraph(before, after, paragraph);
    return { paragraph: index, offset: followOffset(before[paragraph] ?? '', after[index] ?? '', offset) };
  };
  return { anchor: follow(anchor), focus: follow(focus) };
}

/** Notes the text at the view's upper edge; the answer brings it there again in the new version. */
export function keepInView(pages: PageView, old: WordEditingDocument): (now: WordEditingDocument) => void {
  const { x, y, width } = pages.surface.visible();
  const at = pages.pagePoint({ x: x + width / 2, y });
  const position = positionAt(pages.pages, at.page, at);
  const box = position && pages.caret(position, at.page);
  if (!position || !box) return () => {};
  return now => {
    const [before, after] = [bodyOf(old), bodyOf(now)];
    const index = before.indexOf(position.paragraph.address);
    if (index === undefined) return;
    const paragraph = after.paragraphs[followParagraph(textsOf(before), textsOf(after), index)]!;
    const offset = Math.min(position.offset, paragraph.text.length);
    const place: TextPosition = { paragraph: { ...position.paragraph, address: paragraph.id }, offset };
    pages.layOutUntil(() => pages.shows(place, at.page));
    const found = pages.caret(place, at.page);
    const { surface } = pages;
    if (found) surface.scrollBy(0, (found.y - box.y + y - surface.visible().y) * surface.zoom);
  };
}
