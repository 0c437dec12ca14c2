// Which drawings and older objects stand in the line, where each counts as a character.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { OBJECT_CHARACTER } from '#docx/model/run.ts';
import { partText } from './run-text.ts';

/** One object character for each drawing that stands in the line, none for floating ones; of a sign its text. */
export function objectText(part: LosslessNode): string {
  switch (localName(part)) {
    case 'drawing':
      return first(part, 'inline') ? OBJECT_CHARACTER : '';
    case 'pict':
    case 'object':
      return isFloatingVml(part) ? '' : OBJECT_CHARACTER;
    case 'AlternateContent': {
      const branch = drawnBranch(part);
      return branch ? elements(branch).map(objectText).join('') : '';
    }
    // Emoji are stored in a newer form, and as text beside it.
    case 't':
    case 'delText':
      return partText(part);
    default:
      return '';
  }
}

const SHAPES = new Set('shape rect roundrect oval line polyline group arc curve image'.split(' '));

function isFloatingVml(picture: LosslessNode): boolean {
  const shape = elements(picture).find(each => SHAPES.has(localName(each)));
  return /(?:^|;)\s*position\s*:\s*absolute/i.test(attribute(shape, 'style') ?? '');
}

/** Of a drawing that is stored twice, the version that is shown. */
export function drawnBranch(alternate: LosslessNode): LosslessNode | undefined {
  const choice = first(alternate, 'Choice');
  const isDrawn = choice && ['wsp', 'wgp', 'chart'].some(name => walk(choice, name).length > 0);
  return isDrawn ? choice : first(alternate, 'Fallback');
}
