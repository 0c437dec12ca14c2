// What a person changes in a comment's text. Only the stretch that differs is written, so that looks and pictures stay.
import { attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { elements, walk } from '#core/lossless/find.ts';
import { writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { paragraphText } from '#docx/edit/text/inline-items.ts';
import { replaceRange } from '#docx/edit/text/replace-range.ts';
import type { WordComment } from '#docx/model/notes.ts';
import { OBJECT_CHARACTER } from '#docx/model/run.ts';
import { ensuredKey, newCommentKey, paragraphIdName, writeComment } from './stored-comments.ts';

/** What a comment says, without the objects in it. */
export const commentText = ({ paragraphs }: Pick<WordComment, 'paragraphs'>): string =>
  withoutObjects(paragraphs.map(({ runs }) => runs.map(({ text }) => text).join('')).join('\n'));

const withoutObjects = (text: string) => text.replaceAll(OBJECT_CHARACTER, '');

/** Gives a comment another text, as `commentText` tells it. */
export const changeComment =
  (id: string, text: string): WordCommand =>
  edit => {
    const comment = writeComment(edit, id);
    const key = ensuredKey(edit, comment);
    const paragraphs = elements(comment, 'p');
    const texts = paragraphs.map(paragraphText);
    const stored = texts.join('\n');
    const { start, end, put } = difference(stored, text.replace(/\r\n?/g, '\n'));
    if (start === end && put === '') return undefined;
    const [from, to] = [placeIn(texts, start), placeIn(texts, end)];
    const context = {
      prefix: prefixOfRoot(writeMainPart(edit, 'comments')),
      nextId: edit.nextId,
      newParaId: () => newCommentKey(edit),
    };
    const touched = paragraphs.slice(from.paragraph, to.paragraph + 1);
    replaceRange(context, comment, touched, from.offset, to.offset, put);
    // Other parts know the comment by its last paragraph.
    for (const each of walk(comment, 'p').slice(0, -1)) {
      const name = attributeName(each, 'paraId');
      if (name) setAttribute(each, name, newCommentKey(edit));
    }
    const last = walk(comment, 'p').at(-1)!;
    const name = attributeName(last, 'paraId') ?? paragraphIdName(writeMainPart(edit, 'comments'));
    setAttribute(last, name, key);
    return undefined;
  };

/** Where a text differs from what is stored, whose objects nobody sees while typing. */
function difference(stored: string, text: string) {
  const places = [...stored.matchAll(/[^\uFFFC]/g)].map(({ index }) => index);
  const shown = withoutObjects(stored);
  const most = Math.min(shown.length, text.length);
  let same = 0;
  while (same < most && shown[same] === text[same]) same++;
  let behind = 0;
  while (behind < most - same && shown.at(-1 - behind) === text.at(-1 - behind)) behind++;
  const isPut = shown.length - behind === same;
  // Text that only comes in stands right behind what is before it.
  const start = isPut && same > 0 ? places[same - 1]! + 1 : (places[same] ?? stored.length);
  const end = isPut ? start : places[shown.length - behind - 1]! + 1;
  return { start, end, put: text.slice(same, text.length - behind) };
}

function placeIn(texts: readonly string[], at: number) {
  let paragraph = 0;
  let offset = at;
  while (offset > texts[paragraph]!.length) offset -= texts[paragraph++]!.length + 1;
  return { paragraph, offset };
}
