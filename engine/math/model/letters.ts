// How new letters of an equation are written. Each kind of document has its own properties for them.
import { newGuid } from '#core/bytes/new-guid.ts';
import { setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, prefixOf } from '#core/lossless/node.ts';
import { setProperty } from '#core/lossless/properties.ts';
import { escapeText } from '#core/xml/entities.ts';
import { mathLetter } from './alphabets.ts';
import { promptText } from './prompt.ts';

export interface MathLetters {
  /** What a run holds before its text. */
  readonly run: () => readonly LosslessNode[];
  /** The same for the signs that a structure draws itself. */
  readonly control: () => readonly LosslessNode[];
  /** Letters as the document stores those of a style, else those that slant. */
  readonly stored: (text: string, style?: string) => string;
  /** The style of formulas that new letters have: `b` is bold, `bi` slanted as well. */
  readonly style?: string;
}

const face = 'Cambria Math';

/** Letters in a Word document, whose elements have that prefix; `look` are properties that they share with the text around. */
export function wordLetters(prefix = 'w', look: readonly LosslessNode[] = []): MathLetters {
  const properties = (isControl: boolean) => {
    const fonts = create(`${prefix}:rFonts`, { [`${prefix}:ascii`]: face, [`${prefix}:hAnsi`]: face });
    const slant = isControl ? [create(`${prefix}:i`)] : [];
    return [create(`${prefix}:rPr`, {}, [fonts, ...slant, ...look.map(cloneTree)])];
  };
  return { run: () => properties(false), control: () => properties(true), stored: text => text };
}

/** What asks for an equation on slides and sheets until somebody writes there. */
export function promptRun(letters: MathLetters): LosslessNode {
  const text = create('a:t', {}, [escapeText(promptText())]);
  const id = newGuid();
  const field = create('a:fld', { id, type: 'mathplaceholder' }, [...letters.run(), text]);
  return create('m:r', {}, [
    create('m:rPr', {}, [create('m:nor')]),
    ...letters.run(),
    create('m:t', {}, [field]),
  ]);
}

/** Letters in the size and color of a run; `usual` is for one that says nothing of its look. */
export function lettersLike(run: LosslessNode, usual: MathLetters): MathLetters {
  const own = prefixOf(run);
  const look = elements(run, 'rPr').find(each => prefixOf(each) !== own);
  if (!look) return usual;
  const control = () => {
    const copy = cloneTree(look);
    if (prefixOf(look) === 'a') setAttribute(copy, 'i', '1');
    else setProperty(copy, `${prefixOf(look)}:i`, {});
    return [copy];
  };
  return { ...usual, run: () => [cloneTree(look)], control };
}

/** The same letters in bold, with what structures draw themselves. */
export function boldLetters(letters: MathLetters): MathLetters {
  const control = () => {
    const looks = letters.control();
    for (const look of looks) {
      if (prefixOf(look) === 'a') setAttribute(look, 'b', '1');
      else setProperty(look, `${prefixOf(look)}:b`, {});
    }
    return looks;
  };
  return { ...letters, control, style: 'bi' };
}

/** What letters on slides and sheets say of themselves; the size in points. */
export interface DrawnLetters {
  readonly language?: string;
  readonly size?: number;
}

/** Letters on slides and in the text boxes of sheets. */
export function drawingLetters({ language = 'en-US', size }: DrawnLetters = {}): MathLetters {
  const properties = () => [
    create('a:rPr', { lang: language, ...(size && { sz: Math.round(size * 100) }), i: 1 }, [
      create('a:latin', {
        typeface: face,
        panose: '02040503050406030204',
        pitchFamily: 18,
        charset: 0,
      }),
    ]),
  ];
  const stored = (text: string, style = 'i') =>
    Array.from(text, letter => mathLetter(letter, style)).join('');
  return { run: properties, control: properties, stored };
}
