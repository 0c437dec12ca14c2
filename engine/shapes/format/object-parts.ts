// Where the elements of a drawn object stand that make up its format. Slides and worksheets wrap what an object is
// called and keep its text properties with the text; Word puts both beside the paint.

import { attribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';

const painted = new Set(['sp', 'cxnSp', 'pic', 'grpSp', 'wsp', 'wgp']);
const isGroup = (object: LosslessNode) => ['grpSp', 'wgp'].includes(localName(object));

/** The element with an object's fill, line, effects and form, made where there is none; frames have no paint. */
export function paintProperties(object: LosslessNode): LosslessNode {
  const holder = isGroup(object) ? 'grpSpPr' : 'spPr';
  const found = first(object, holder);
  if (found !== undefined) return found;
  if (!painted.has(localName(object)))
    throw new Error('A table or chart has no fill, line or effects of its own');
  return ensure(object, sameNamespace(object, holder));
}

/** Whether an object, or the frame around a drawing of a Word document, says that it keeps its proportions. */
export const keepsProportions = (object: LosslessNode): boolean =>
  elements(identityHolder(object))
    .flatMap(each => elements(each))
    .some(
      each =>
        localName(each).endsWith('Locks') && /^(?:1|true)$/.test(attribute(each, 'noChangeAspect') ?? ''),
    );

/** What wraps an object's name and locks: the object itself in Word documents. */
export function identityHolder(object: LosslessNode): LosslessNode {
  return elements(object).find(each => /^nv\w+Pr$/.test(localName(each))) ?? object;
}

/**
 * The element with an object's id, name and texts for screen readers; nothing for one that has none. Shapes of Word
 * documents may go without, and get one.
 */
export function ownIdentity(object: LosslessNode): LosslessNode | undefined {
  const holder = identityHolder(object);
  const found = first(holder, 'cNvPr');
  if (found !== undefined || holder !== object || !/^w[sg]p$/.test(localName(object))) return found;
  const made = create(sameNamespace(object, 'cNvPr'), { id: 0, name: '' });
  setChild(object, made);
  return made;
}

/** The element that says how an object's text lies in it; nothing where it can hold no text. */
export function bodyProperties(object: LosslessNode): LosslessNode | undefined {
  const body = first(object, 'txBody');
  return body === undefined ? first(object, 'bodyPr') : ensure(body, 'a:bodyPr');
}

/** The picture that an object shows. */
export const pictureFill = (object: LosslessNode): LosslessNode | undefined =>
  first(object, 'blipFill') ?? first(first(object, 'spPr'), 'blipFill');
