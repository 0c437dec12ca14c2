// The fields of a stored paragraph, for those who write their results and instructions anew.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';

export interface InlineField {
  /** The instruction, without the results of fields inside it. */
  readonly code: string;
  /** The run that begins it, or the simple field's element. */
  readonly node: LosslessNode;
  readonly resultRun?: LosslessNode;
  /** Shows another text in the look of the first result run. */
  readonly setResult: (text: string) => void;
  readonly setCode: (code: string) => void;
}

interface Parts {
  readonly begin: LosslessNode;
  readonly code: LosslessNode[];
  readonly result: LosslessNode[];
  separated: boolean;
  /** The run that ends it, and the element that holds that run. */
  end?: { readonly run: LosslessNode; readonly parent: LosslessNode };
}

/**
 * The fields of a paragraph in order, without those inside others. The paragraph must be one that may be changed;
 * `prefix` is the document's for its own elements.
 */
export function inlineFields(paragraph: LosslessNode, prefix: string): InlineField[] {
  const fields: InlineField[] = [];
  let open: Parts | undefined;
  let depth = 0;
  const readRun = (run: LosslessNode, parent: LosslessNode) => {
    if (open?.separated && depth === 1 && first(run, 'fldChar') === undefined) open.result.push(run);
    for (const part of elements(run)) {
      if (localName(part) === 'instrText') {
        if (open && depth === 1 && !open.separated) open.code.push(part);
        continue;
      }
      const type = localName(part) === 'fldChar' ? attribute(part, 'fldCharType') : undefined;
      if (type === 'begin' && depth++ === 0) open = { begin: run, code: [], result: [], separated: false };
      else if (type === 'separate' && depth === 1 && open) open.separated = true;
      else if (type === 'end' && depth > 0 && --depth === 0 && open) {
        fields.push(complexField({ ...open, end: { run, parent } }, prefix));
        open = undefined;
      }
    }
  };
  const visit = (node: LosslessNode) => {
    for (const each of elements(node)) {
      if (hasLocalName(each, 'r')) readRun(each, node);
      else if (hasLocalName(each, 'fldSimple') && depth === 0) fields.push(simpleField(each, prefix));
      else if (!hasLocalName(each, 'pPr')) visit(each);
    }
  };
  visit(paragraph);
  return fields;
}

function simpleField(node: LosslessNode, prefix: string): InlineField {
  const runs = walk(node, 'r');
  const [resultRun] = runs;
  return {
    code: attribute(node, 'instr') ?? '',
    node,
    ...(resultRun && { resultRun }),
    setResult(text) {
      if (resultRun) showText(runs, text, prefix);
      else opened(node).children.push(textRun(text, prefix));
    },
    setCode: code => setAttribute(node, attributeName(node, 'instr') ?? `${prefix}:instr`, code),
  };
}

function complexField({ begin, code, result, separated, end }: Parts, prefix: string): InlineField {
  const [resultRun] = result;
  return {
    code: code.map(textContent).join(''),
    node: begin,
    ...(resultRun && { resultRun }),
    setResult(text) {
      if (resultRun) {
        showText(result, text, prefix);
        return;
      }
      if (end === undefined) return;
      const mark = create(`${prefix}:fldChar`, { [`${prefix}:fldCharType`]: 'separate' });
      const added = [...(separated ? [] : [create(`${prefix}:r`, {}, [mark])]), textRun(text, prefix)];
      end.parent.children.splice(end.parent.children.indexOf(end.run), 0, ...added);
    },
    setCode(text) {
      for (const [index, part] of code.entries())
        opened(part).children = index === 0 ? [escapeText(text)] : [];
    },
  };
}

const TEXT = new Set(['t', 'delText', 'tab', 'br', 'cr', 'noBreakHyphen', 'softHyphen', 'sym']);

/** Puts a text into the first run and takes the others' away; their looks stay. */
function showText(runs: readonly LosslessNode[], text: string, prefix: string): void {
  for (const [index, run] of runs.entries()) {
    const kept = run.children.filter(each => typeof each === 'string' || !TEXT.has(localName(each)));
    if (index === 0) opened(run).children = [...kept, textElement(text, prefix)];
    else run.children = kept;
  }
}

const textElement = (text: string, prefix: string) =>
  create(`${prefix}:t`, { 'xml:space': 'preserve' }, [escapeText(text)]);
const textRun = (text: string, prefix: string) => create(`${prefix}:r`, {}, [textElement(text, prefix)]);
