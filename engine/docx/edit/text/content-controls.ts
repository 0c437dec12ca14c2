// Content controls as the text around them sees them.
import { first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';

/** Kinds whose content isn't typed, but chosen or computed. */
const CHOSEN = new Set('citation date dropDownList checkbox picture'.split(' '));

/** Whether a control is one object of the text, selected and deleted only whole. */
export function isWholeControl(control: LosslessNode): boolean {
  const properties = first(control, 'sdtPr');
  return (
    properties?.children.some(
      each => typeof each !== 'string' && (CHOSEN.has(localName(each)) || localName(each) === 'dataBinding'),
    ) ?? false
  );
}
