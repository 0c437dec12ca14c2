// A text that a person changed: what stayed of it keeps its letters and fields, what is new takes those beside it.
import { fieldText } from '#charts/read/texts.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';

/** A character, or all of a field. */
interface Letter {
  readonly text: string;
  readonly paragraph: LosslessNode;
  /** The run with its look; none for the end of a line. */
  readonly run?: LosslessNode;
}

const isEnd = ({ run }: Letter): boolean => run === undefined;

function lettersIn(run: LosslessNode, paragraph: LosslessNode): Letter[] {
  if (localName(run) === 'br') return [{ text: '\n', paragraph }];
  const field = localName(run) === 'fld' ? fieldText(attribute(run, 'type') ?? '') : undefined;
  if (field) return [{ text: field, run, paragraph }];
  const text = first(run, 't');
  return [...(text ? textContent(text) : '')].map(letter =>
    letter === '\n' ? { text: letter, paragraph } : { text: letter, run, paragraph },
  );
}

const lettersOf = (body: LosslessNode): Letter[] =>
  elements(body, 'p').flatMap((paragraph, at) => [
    ...(at > 0 ? [{ text: '\n', paragraph }] : []),
    ...elements(paragraph)
      .filter(child => /^(?:r|fld|br)$/.test(localName(child)))
      .flatMap(run => lettersIn(run, paragraph)),
  ]);

function linesOf(letters: readonly Letter[]): Letter[][] {
  const lines: Letter[][] = [[]];
  for (const letter of letters) {
    if (isEnd(letter)) lines.push([]);
    else lines.at(-1)!.push(letter);
  }
  return lines;
}

/** New letters that look as `model` does, and the old fields that the text names. */
function lettersLike(model: Letter, text: string, old: readonly Letter[]): Letter[] {
  const fields = old.filter(each => each.text.length > 2);
  const letters: Letter[] = [];
  for (let at = 0; at < text.length; at += letters.at(-1)!.text.length) {
    const field = fields.find(each => text.startsWith(each.text, at));
    letters.push(field ?? { ...model, text: String.fromCodePoint(text.codePointAt(at)!) });
  }
  return letters;
}

/** The letters of `text`; nothing where the body had none whose look they could take. */
function retyped(old: readonly Letter[], text: string): Letter[] | undefined {
  let [from, start] = [0, 0];
  while (from < old.length && text.startsWith(old[from]!.text, start)) start += old[from++]!.text.length;
  let [to, end] = [old.length, text.length];
  while (to > from && end - old[to - 1]!.text.length >= start && text.endsWith(old[to - 1]!.text, end))
    end -= old[--to]!.text.length;
  // Each line looks as the one in whose place it stands.
  const replaced = linesOf(old.slice(from, to)).map(([letter]) => letter);
  const beside = [old[from - 1], old[to], old.find(letter => !isEnd(letter))].find(each => each?.run);
  let model = replaced[0] ?? beside;
  if (!model) return undefined;
  const added = text
    .slice(start, end)
    .split('\n')
    .flatMap((line, at): Letter[] => {
      model = replaced[at] ?? model!;
      const letters = lettersLike(model, line, old);
      return at > 0 ? [{ text: '\n', paragraph: model.paragraph }, ...letters] : letters;
    });
  return [...old.slice(0, from), ...added, ...old.slice(to)];
}

/** Letters that follow each other in one run, or a field. */
function runsOf(line: readonly Letter[]): LosslessNode[] {
  const runs: { readonly run: LosslessNode; readonly isField: boolean; text: string }[] = [];
  for (const { run, text } of line) {
    const isField = localName(run!) === 'fld' && fieldText(attribute(run!, 'type') ?? '') === text;
    const last = runs.at(-1);
    if (!isField && last?.run === run && !last!.isField) last!.text += text;
    else runs.push({ run: run!, isField, text });
  }
  return runs.map(({ run, isField, text }) => {
    if (isField) return cloneTree(run);
    const look = first(run, 'rPr');
    return create('a:r', {}, [
      look ? cloneTree(look) : create('a:rPr'),
      create('a:t', {}, [escapeText(text)]),
    ]);
  });
}

/** Paragraphs that say `text`; nothing where the body had no letters. */
export function retypedParagraphs(body: LosslessNode, text: string): LosslessNode[] | undefined {
  const old = lettersOf(body);
  const [before, now] = [linesOf(old), text.split('\n')];
  const isAlike = before.length === now.length && before.every(line => line.length > 0);
  const letters = isAlike ? undefined : retyped(old, text);
  const lines = isAlike ? before.map((line, at) => retyped(line, now[at]!)!) : letters && linesOf(letters);
  return lines?.map(line => {
    const begin = first(line[0]?.paragraph ?? first(body, 'p'), 'pPr');
    return create('a:p', {}, [...(begin ? [cloneTree(begin)] : []), ...runsOf(line)]);
  });
}
