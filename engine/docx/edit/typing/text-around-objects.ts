// Gives a paragraph another text in which some of its objects are named as models read them: these stay where they are.
import { objectNames } from '#docx/edit/document/object-names.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { OBJECT_CHARACTER } from '#docx/model/run.ts';
import { isReplaceable, type ReplacedPlace, replacePlaces } from './replace-all.ts';
import { changedWords } from './rewrite-line.ts';

/** Nothing for a text that names none of them. Fails for one that would lose or move a note. */
export function textAroundObjects(edit: WordEdit, text: string): WordCommand | undefined {
  const { start, end } = edit.range;
  const { paragraph } = start;
  const pieces: Piece[] = [];
  let [from, at] = [start.offset, 0];
  for (const { offset, name } of paragraph === end.paragraph ? objectsIn(edit) : []) {
    const found = text.indexOf(name, at);
    if (found < 0 && text.includes(name))
      throw new Error(`Name ${name} and the others in the order in which paragraph ${paragraph} has them.`);
    if (found < 0) continue;
    pieces.push({ from, to: offset, text: text.slice(at, found) });
    [from, at] = [offset + 1, found + name.length];
  }
  const rest = text.slice(at);
  const [unknown] = [...pieces.map(piece => piece.text), rest].join(' ').match(/\[note [^\]\s]+\]/) ?? [];
  if (unknown)
    throw new Error(`Paragraph ${paragraph} has no ${unknown} to keep. insert_note makes new notes.`);
  if (pieces.length === 0) return undefined;
  pieces.push({ from, to: end.offset, text: rest });
  return replacePlaces(pieces.flatMap(piece => changedIn(edit, piece)));
}

interface Piece {
  readonly from: number;
  readonly to: number;
  readonly text: string;
}

function objectsIn({ document, range: { start, end } }: WordEdit) {
  const { text } = document.paragraph(start.paragraph)!;
  const names = objectNames(paragraphModel(document, start.paragraph)?.runs);
  return [...text.matchAll(new RegExp(OBJECT_CHARACTER, 'g'))]
    .map(({ index: offset }, at) => ({ offset, name: names[at] ?? '' }))
    .filter(({ offset, name }) => name !== '' && offset >= start.offset && offset < end.offset);
}

/** Only the words that differ: the others keep their looks. */
function changedIn({ document, range }: WordEdit, { from, to, text }: Piece): readonly ReplacedPlace[] {
  const { paragraph } = range.start;
  const { node, text: said } = document.paragraph(paragraph)!;
  const words = changedWords(said.slice(from, to), text);
  const place = { start: from + words.start, end: from + words.end };
  const changed = isReplaceable(node, place)
    ? { ...place, text: words.text }
    : { start: from, end: to, text };
  if (changed.start === changed.end && changed.text === '') return [];
  return [
    {
      start: { paragraph, offset: changed.start },
      end: { paragraph, offset: changed.end },
      text: changed.text,
    },
  ];
}
