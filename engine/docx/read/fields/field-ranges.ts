// Where the results of fields lie in a paragraph's text.
import { attr, textContent, type XmlNode } from '#core/xml/node.ts';
import { runText } from '#docx/read/runs/run-text.ts';
import { referenceTarget } from './field-code.ts';

export interface FieldRange {
  readonly start: number;
  readonly end: number;
  readonly code: string;
  /** The bookmark that a REF or PAGEREF field names. */
  readonly target?: string;
}

export interface FieldRangeContext {
  /** How many characters an item counts that has no text of its own; nothing leaves it to its text. */
  readonly itemCharacters?: (item: XmlNode) => number | undefined;
}

interface Open {
  start: number;
  end: number;
  code: string;
  inResult: boolean;
}

/** The ranges of the paragraph's fields in its visible text, in the order in which the fields end. */
export function fieldRanges(paragraph: XmlNode, context: FieldRangeContext = {}): FieldRange[] {
  const ranges: FieldRange[] = [];
  const open: Open[] = [];
  let length = 0;
  const emit = (count: number) => {
    length += count;
    for (const field of open) if (field.inResult) field.end = length;
  };
  const close = () => {
    const field = open.pop();
    if (field === undefined) return;
    const { start, end, code } = field;
    const target = referenceTarget(code);
    ranges.push({ start, end, code: code.trim(), ...(target && { target }) });
  };
  const begin = (code = '', inResult = false) => open.push({ start: length, end: length, code, inResult });
  const readRun = (item: XmlNode) => {
    const type = item.name === 'fldChar' ? attr(item, 'fldCharType') : '';
    const field = open.at(-1);
    if (type === 'begin') begin();
    else if (type === 'separate' && field) field.inResult = true;
    else if (type === 'end') close();
    else if (open.some(each => !each.inResult)) {
      if (item.name === 'instrText' && field) field.code += textContent(item);
    } else emit(context.itemCharacters?.(item) ?? runText(item)?.length ?? 0);
  };
  const walk = (node: XmlNode) => {
    for (const each of node.children) {
      if (each.name === 'r') each.children.forEach(readRun);
      else if (each.name === 'fldSimple') {
        begin(attr(each, 'instr'), true);
        walk(each);
        close();
      } else if (each.name !== 'pPr') walk(each);
    }
  };
  walk(paragraph);
  return ranges;
}
