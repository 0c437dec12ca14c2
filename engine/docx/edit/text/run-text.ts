// The characters of a stored run, and runs made of characters.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';

/** Run children that hold plain characters. */
export const TEXT: ReadonlySet<string> = new Set([
  't',
  'delText',
  'tab',
  'br',
  'cr',
  'softHyphen',
  'noBreakHyphen',
]);

/** The run's characters: a tab is U+0009, a line break U+000A; what shows no character gives none. */
export function runText(run: LosslessNode): string {
  return elements(run).map(partText).join('');
}

export function partText(part: LosslessNode): string {
  switch (localName(part)) {
    case 't':
    case 'delText':
      // Line ends and tabs in the markup are blanks to a reader.
      return textContent(part).replace(/\r\n|[\r\n\t]/g, ' ');
    case 'sym':
      return symbolText(part);
    case 'softHyphen':
      return '\u00AD';
    case 'noBreakHyphen':
      return '\u2011';
    case 'tab':
    case 'ptab':
      return '\t';
    case 'br':
    case 'cr':
      return '\n';
    // Emoji are stored in a newer form, and as text beside it.
    case 'AlternateContent':
      return elements(part, 'Fallback').map(runText).join('');
    default:
      return '';
  }
}

function symbolText(symbol: LosslessNode): string {
  const code = Number.parseInt(attribute(symbol, 'char') ?? '', 16);
  return code > 0 && code <= 0x10ffff ? String.fromCodePoint(code) : '';
}

/** The parts of a run that holds this text. A line break may name the side on which it clears floating objects. */
export function textNodes(prefix: string, text: string, deleted = false, clear?: string): LosslessNode[] {
  const pieces = text.split(/([\t\n\u00AD\u2011])/).filter(piece => piece !== '');
  return pieces.map(piece => {
    switch (piece) {
      case '\t':
        return create(`${prefix}:tab`);
      case '\n':
        return create(
          `${prefix}:br`,
          clear ? { [`${prefix}:type`]: 'textWrapping', [`${prefix}:clear`]: clear } : {},
        );
      case '\u00AD':
        return create(`${prefix}:softHyphen`);
      case '\u2011':
        return create(`${prefix}:noBreakHyphen`);
    }
    const isSpaced = /^\s|\s$/.test(piece);
    return create(`${prefix}:${deleted ? 'delText' : 't'}`, isSpaced ? { 'xml:space': 'preserve' } : {}, [
      escapeText(piece),
    ]);
  });
}

/** A copy of the run with another text in the same look. */
export function withText(
  run: LosslessNode,
  text: string,
  prefix: string,
  deleted = isDeletedRun(run),
): LosslessNode {
  const copy = cloneTree(run);
  const kept = elements(copy).filter(each => !TEXT.has(localName(each)) && !isStaleBreak(each));
  opened(copy).children = [...kept, ...textNodes(prefix, text, deleted)];
  return copy;
}

const isStaleBreak = (part: LosslessNode) => localName(part) === 'lastRenderedPageBreak';

const isDeletedRun = (run: LosslessNode): boolean => first(run, 'delText') !== undefined;
