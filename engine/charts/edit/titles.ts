// Titles of the chart and of its axes: their texts, and whether there are any.
import { areasOf } from '#charts/data/area.ts';
import { setSource } from '#charts/data/series-sources.ts';
import { titleMarkup, withLetters } from '#charts/design/new-chart.ts';
import { writeValue } from '#charts/stored/values.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { TitleChange } from './element-change.ts';
import { type LookWriting, textBodies, writeFont, writeLook, writePlace, writeRotation } from './looks.ts';
import { retypedParagraphs } from './retyped-text.ts';

/** An element that wasn't there before. */
export function newElement(xml: string, { inheritsLetters, letterScale = 1 }: LookWriting): LosslessNode {
  const made = parseElement(withLetters(xml, letterScale));
  // With inherited letters, a txPr of its own would override what the element should take from
  // above.
  if (inheritsLetters) removeChildren(made, 'txPr');
  return made;
}

/** `owner` is the chart or the axis. */
export function changeTitle(
  owner: LosslessNode,
  change: TitleChange | null,
  writing: LookWriting,
  isUpright = false,
): void {
  if (change === null) {
    removeChildren(owner, 'title');
    return;
  }
  let title = first(owner, 'title');
  if (!title) {
    title = newElement(titleMarkup, writing);
    // A scale of 1.2 gives an axis title letters of size 12.
    if (owner.name.endsWith('Ax') && !writing.inheritsLetters)
      writeFont(title, { fontSize: Math.round(10 * (writing.letterScale ?? 1)) });
    setChild(owner, title);
    // Only a title made just now is turned; a rotation in the change is written further down and
    // so has the last word.
    if (isUpright) writeRotation(title, -90);
  }
  // The text goes first because it rebuilds the body that holds the letters; font and rotation are
  // then written to the one that stays.
  writeTextOrLink(title, change.text);
  writeFont(title, change.font);
  writeRotation(title, change.rotation);
  writeLook(title, change, writing);
  writePlace(title, change.place);
  writeValue(title, 'overlay', change.overlay);
}

/** A reference has the element say what its cell does. */
export function writeTextOrLink(element: LosslessNode, text: string | null | undefined): void {
  // Text that starts with an equals sign but names no area is written as plain words.
  if (text?.startsWith('=') && areasOf(text.slice(1))) {
    // This has to precede setSource: it moves the look into txPr and removes tx, which would
    // delete a link written earlier.
    writeText(element, null);
    setSource(element, 'tx', text, 'strRef');
  } else writeText(element, text);
}

/** Gives an element a text of its own, or the one that belongs there (null). Letters look as they did. */
export function writeText(element: LosslessNode, text: string | null | undefined): void {
  // Undefined leaves the text alone, null drops it, and an empty string gives one paragraph
  // without a run.
  if (text === undefined) return;
  const [old] = textBodies(element);
  const [paragraph] = elements(old!, 'p');
  // The first run speaks for all the letters; the paragraph's defaults count only where that run
  // has no rPr. Both are read before the old body is removed.
  const run = paragraph && first(first(paragraph, 'r'), 'rPr');
  const look = run ?? first(first(paragraph, 'pPr'), 'defRPr');
  // Clones on each call, so that no two paragraphs share a node, and renames the tag while its
  // attributes stay: `<a:defRPr sz="1800"/>` becomes `<a:rPr sz="1800"/>`.
  const properties = (name: string) => {
    const made = look ? cloneTree(look) : create(name);
    return {
      ...made,
      name,
      open: made.open.replace(/^<[^\s/>]+/, `<${name}`),
      close: made.close && `</${name}>`,
    };
  };
  const body = first(old, 'bodyPr');
  const head = [body ? cloneTree(body) : create('a:bodyPr'), create('a:lstStyle')];
  // Letters have what their run doesn't say from their paragraph.
  const begin = first(paragraph, 'pPr');
  // The paragraph's properties are kept whole if they hold letter defaults; otherwise new ones are
  // built from the look found above.
  const start = () =>
    first(begin, 'defRPr') ? cloneTree(begin!) : create('a:pPr', {}, [properties('a:defRPr')]);
  if (text === null) {
    removeChildren(element, 'tx');
    const empty = create('a:p', {}, [start(), create('a:endParaRPr', { lang: 'en-US' })]);
    setChild(element, create(sameNamespace(element, 'txPr'), {}, [...head, empty]));
    return;
  }
  const rich = first(first(element, 'tx'), 'rich');
  // Windows line ends count once, so "a\r\nb" makes two paragraphs and not three.
  const written = text.replace(/\r\n?/g, '\n');
  // Retyping keeps runs that look different, but needs an old rich text. Without a result, each
  // line becomes a paragraph in the single look found above, and an empty line one without a run.
  const lines =
    (rich && retypedParagraphs(rich, written)) ??
    written
      .split('\n')
      .map(line =>
        create('a:p', {}, [
          start(),
          ...(line ? [create('a:r', {}, [properties('a:rPr'), create('a:t', {}, [escapeText(line)])])] : []),
        ]),
      );
  // Text of its own carries its look inside rich, so txPr and tx swap places here, the reverse of
  // the null case.
  removeChildren(element, 'txPr');
  const made = create(sameNamespace(element, 'rich'), {}, [...head, ...lines]);
  setChild(element, create(sameNamespace(element, 'tx'), {}, [made]));
}
