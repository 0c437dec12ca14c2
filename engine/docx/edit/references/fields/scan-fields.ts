// All fields of a story in order. A field within another one belongs to it and isn't listed.
import { attribute } from '#core/lossless/attributes.ts';
import { elements } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { decodeXmlEntities } from '#core/xml/entities.ts';

/** A run or a simple field, in document order. */
export interface FieldScanHit {
  readonly container: LosslessNode;
  readonly node: LosslessNode;
  readonly paragraph: LosslessNode | undefined;
}

/** One field, by the numbers of its hits. */
export interface FieldScanSpan {
  readonly begin: number;
  /** Absent for a field without a result. */
  readonly separate?: number;
  readonly end: number;
  readonly simple: boolean;
}

export interface FieldScan {
  readonly hits: readonly FieldScanHit[];
  readonly spans: readonly FieldScanSpan[];
  /** How many fields have begun and not ended. */
  readonly open: number;
}

export function scanFields(roots: readonly LosslessNode[]): FieldScan {
  const hits = roots.flatMap(root => [...hitsIn(root, hasLocalName(root, 'p') ? root : undefined)]);
  const spans: FieldScanSpan[] = [];
  const open: { readonly begin: number; separate?: number }[] = [];
  for (const [at, { node }] of hits.entries()) {
    if (hasLocalName(node, 'fldSimple')) {
      if (open.length === 0) spans.push({ begin: at, end: at, simple: true });
      continue;
    }
    // Some programs put a whole field into one run.
    for (const mark of fieldMarks(node)) {
      const last = open.at(-1);
      if (mark === 'begin') open.push({ begin: at });
      else if (last && mark === 'separate') last.separate = at;
      else if (last && mark === 'end') {
        open.pop();
        if (open.length === 0) spans.push({ ...last, end: at, simple: false });
      }
    }
  }
  return { hits, spans, open: open.length };
}

function* hitsIn(container: LosslessNode, paragraph: LosslessNode | undefined): Generator<FieldScanHit> {
  for (const node of elements(container)) {
    const name = localName(node);
    if (name === 'r' || name === 'fldSimple') yield { container, node, paragraph };
    else yield* hitsIn(node, name === 'p' ? node : paragraph);
  }
}

export type FieldMark = 'begin' | 'separate' | 'end';

/** The field characters of a run. */
export const fieldMarks = (run: LosslessNode): FieldMark[] =>
  elements(run, 'fldChar').map(mark => attribute(mark, 'fldCharType') as FieldMark);

/** What the code of a field says; line breaks in it are U+000D. */
export function codeText(node: LosslessNode): string {
  if (hasLocalName(node, 'instrText')) return node.children.map(plainText).join('');
  if (hasLocalName(node, 'cr')) return '\r';
  return elements(node).map(codeText).join('');
}

const plainText = (each: LosslessNode | string): string =>
  typeof each === 'string' ? decodeXmlEntities(each) : '';

/** A listed field's instruction. */
export function spanInstruction(
  { hits }: FieldScan,
  { begin, separate, end, simple }: FieldScanSpan,
): string {
  if (simple) return attribute(hits[begin]!.node, 'instr') ?? '';
  const code = hits.slice(begin, (separate ?? end) + 1);
  return code.map(({ node }) => codeText(node)).join('');
}
