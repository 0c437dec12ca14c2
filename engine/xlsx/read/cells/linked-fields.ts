// Fields of linked data, such as the price of a stock: cells keep all that was known when they were last renewed.
import { remembered } from '#core/lists/remembered.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, children, numberAttr, textContent, type XmlNode } from '#core/xml/node.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { richValues } from './rich-values.ts';

interface LinkedData {
  /** The values by the numbers that cells name. */
  readonly entries: ReadonlyMap<number, number>;
  readonly values: readonly XmlNode[];
  readonly kinds: readonly XmlNode[];
}

function linkedData({ package: source, part: workbook }: Workbook): LinkedData | undefined {
  const metadata = source.related(workbook, 'sheetMetadata');
  if (!metadata || !source.has(metadata)) return undefined;
  return dataIn(source.xml(metadata), source, workbook, metadata);
}

const dataIn = remembered(
  (root: XmlNode, source: OfficePackage, workbook: string, metadata: string): LinkedData | undefined => {
    const [values, kinds] = ['rdRichValue', 'rdRichValueStructure'].map(kind => {
      const part = source.related(workbook, kind) ?? source.related(metadata, kind);
      return part && source.has(part) ? source.xml(part) : undefined;
    });
    return (
      values && {
        entries: new Map(richValues(root)),
        values: children(values, 'rv'),
        kinds: children(kinds, 's'),
      }
    );
  },
);

/** Nothing where the cell holds no linked data, or none with such a field; lists of values aren't told. */
export function linkedField(
  book: Workbook,
  { valueMetadata }: Cell,
  field: string,
): number | string | undefined {
  const data = valueMetadata === undefined ? undefined : linkedData(book);
  const entry = data?.entries.get(valueMetadata!);
  return data && entry !== undefined ? fieldOf(data, entry, field.toLowerCase()) : undefined;
}

function fieldOf(data: LinkedData, entry: number, field: string, depth = 0): number | string | undefined {
  const value = data.values[entry];
  const keys = children(data.kinds[numberAttr(value, 's', -1)], 'k');
  const textAt = (at: number) => textContent(children(value, 'v')[at]);
  const at = keys.findIndex(key => attr(key, 'n').toLowerCase() === field);
  if (at < 0) {
    // Cells name a short value, which leads to the whole one.
    const whole = keys.findIndex(key => attr(key, 'n') === '%cvi');
    return whole >= 0 && depth < 4 ? fieldOf(data, Number(textAt(whole)), field, depth + 1) : undefined;
  }
  switch (attr(keys[at], 't', 'd')) {
    case 's':
      return textAt(at);
    case 'd':
    case 'i':
      return Number(textAt(at));
    case 'r':
      return shownValue(data, Number(textAt(at)));
    default:
      return undefined;
  }
}

/** A value with a format of its own stands beside it; other linked data shows its name. */
function shownValue(data: LinkedData, entry: number): number | string | undefined {
  const [plain] = children(data.values[entry], 'fb');
  if (!plain) return fieldOf(data, entry, '_displaystring');
  return attr(plain, 't', 'd') === 'd' ? Number(textContent(plain)) : textContent(plain);
}
