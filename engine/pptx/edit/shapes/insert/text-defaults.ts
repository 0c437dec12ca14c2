// How a theme says what text in new objects looks like: as the defaults of a list that no program applies later, so that
// they go into the paragraphs of each new shape.
import { attribute, attributeEntries, removeAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';

/** What a run says of its text, not of its look. */
const ownMarks = new Set(['lang', 'altLang', 'dirty', 'err', 'smtClean', 'smtId', 'bmk', 'noProof']);

/** The look of a body's first paragraph as that of all text. */
export function textDefaults(
  body: LosslessNode,
  alignmentOf: (level: number) => string | undefined,
): LosslessNode {
  const paragraph = first(body, 'p');
  const properties = first(paragraph, 'pPr');
  const level = Math.min(8, Math.max(0, Number(attribute(properties, 'lvl') ?? 0)));
  const listed = first(first(body, 'lstStyle'), `lvl${level + 1}pPr`);
  const stated = properties ? attributeEntries(properties).filter(([name]) => name !== 'lvl') : [];
  const algn = attribute(properties, 'algn') ?? attribute(listed, 'algn') ?? alignmentOf(level) ?? 'l';
  const run = first(paragraph && first(paragraph, 'r'), 'rPr') ?? first(paragraph, 'endParaRPr');
  const look = run
    ? attributeEntries(run).filter(([name]) => !ownMarks.has(name) && !name.includes(':'))
    : [];
  const children = run ? elements(run).filter(each => !/hlink(?:Click|MouseOver)$/.test(each.name)) : [];
  const marked = look.length > 0 || children.length > 0 ? [['smtClean', '0']] : [];
  const letters = create('a:defRPr', Object.fromEntries([...look, ...marked]), children.map(cloneTree));
  const paragraphs = create('a:defPPr', { ...Object.fromEntries(stated), algn }, [letters]);
  return create('a:lstStyle', {}, [paragraphs]);
}

/** Gives a new shape's empty paragraph the look that the definition's list states. */
export function applyTextDefaults(body: LosslessNode, list: LosslessNode): void {
  const defaults = first(list, 'defPPr');
  const paragraph = first(body, 'p');
  if (!defaults || !paragraph) return;
  const mark = first(paragraph, 'endParaRPr');
  const letters = first(defaults, 'defRPr');
  setChild(paragraph, create('a:pPr', Object.fromEntries(attributeEntries(defaults))));
  if (!letters) return;
  const own = mark ? attributeEntries(mark) : [];
  const end = create(
    'a:endParaRPr',
    { ...Object.fromEntries(own), ...Object.fromEntries(attributeEntries(letters)) },
    elements(letters).map(cloneTree),
  );
  removeAttribute(end, 'smtClean');
  setChild(paragraph, end);
}
