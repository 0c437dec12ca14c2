// Where imported text comes from and how it is cut, as connections of workbooks tell it.
import { create } from '#core/lossless/edit.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { attr, booleanAttr, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { punctuationOf } from '#formats/locale/punctuation.ts';
import { dateOrders, type FieldFormat, type NumberSigns } from '#xlsx/edit/data/tools/entered-fields.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { decodeXstring } from '#xlsx/read/cells/shared-strings.ts';
import type { SplitOptions } from '#xlsx/text-files/split-text.ts';

export interface TextSource {
  /** As the workbook has it: a path of whatever system it was made on. Nobody may read it unasked. */
  readonly path: string;
  /** The number under which Windows knows the encoding. */
  readonly codePage: number;
  /** Lines before this one are left out; the first is 1. */
  readonly firstLine: number;
  readonly cuts: SplitOptions;
  readonly formats: readonly FieldFormat[];
  readonly signs: NumberSigns;
  /** The person chooses the file at each refresh. */
  readonly asks: boolean;
}

/** A file's name, whatever system its path is from. */
export const fileName = (path: string): string => path.split(/[\\/]/).at(-1)!;

const qualifiers = { doubleQuote: '"', singleQuote: "'", none: '' } as const;
const usualDelimiters = { tab: '\t', space: ' ', comma: ',', semicolon: ';' } as const;
const formats: readonly string[] = ['text', 'skip', ...dateOrders];

/** `locale` is the person's region: signs that are usual there needn't be told. */
export function readTextSource(text: XmlNode, locale: string): TextSource {
  const fields = children(child(text, 'textFields'), 'textField');
  const isDelimited = booleanAttr(text, 'delimited') ?? true;
  const usual = Object.entries(usualDelimiters).filter(([name]) => booleanAttr(text, name) ?? name === 'tab');
  const qualifier = attr(text, 'qualifier', 'doubleQuote') as keyof typeof qualifiers;
  const decimal = attr(text, 'decimal', '.');
  const thousands = attr(text, 'thousands', ',');
  const region = punctuationOf(locale);
  const isRegional = decimal === region.decimal && thousands === region.group;
  return {
    path: decodeXstring(attr(text, 'sourceFile')),
    codePage: numberAttr(text, 'codePage', 1252),
    firstLine: numberAttr(text, 'firstRow', 1),
    cuts: isDelimited
      ? {
          kind: 'delimited',
          delimiters:
            usual.map(([, sign]) => sign).join('') + decodeXstring(attr(text, 'delimiter')).slice(0, 1),
          qualifier: qualifiers[qualifier] ?? '"',
          consecutive: booleanAttr(text, 'consecutive') ?? false,
        }
      : { kind: 'fixed', breaks: fields.map(field => numberAttr(field, 'position', 0)).filter(at => at > 0) },
    formats: fields.map(field => {
      const type = attr(field, 'type');
      return formats.includes(type) ? (type as FieldFormat) : 'general';
    }),
    signs: { trailingMinus: true, ...(!isRegional && { separators: { decimal, thousands } }) },
    asks: booleanAttr(text, 'prompt') ?? true,
  };
}

/** The element of a connection of `root`'s kind; fields for as many columns as the text has. */
export function textSourceElement(
  root: LosslessNode,
  { path, codePage, firstLine, cuts, formats: chosen, signs, asks }: TextSource,
  columns: number,
  locale: string,
): LosslessNode {
  const { decimal, group } = punctuationOf(locale);
  const { separators = { decimal, thousands: group } } = signs;
  const breaks = cuts.kind === 'fixed' ? cuts.breaks : undefined;
  const fields = Array.from({ length: Math.max(columns, chosen.length, 1) }, (_, at) => {
    const type = chosen[at] === 'general' ? undefined : chosen[at];
    return create(sameNamespace(root, 'textField'), {
      type,
      ...(breaks && at > 0 && breaks[at - 1] !== undefined && { position: breaks[at - 1] }),
    });
  });
  const list = create(sameNamespace(root, 'textFields'), { count: fields.length }, fields);
  return create(
    sameNamespace(root, 'textPr'),
    {
      prompt: asks ? undefined : 0,
      codePage,
      firstRow: firstLine === 1 ? undefined : firstLine,
      sourceFile: escapedText(path),
      ...delimiterAttributes(cuts),
      decimal: separators.decimal === '.' ? undefined : separators.decimal,
      thousands: separators.thousands === ',' ? undefined : separators.thousands,
    },
    [list],
  );
}

function delimiterAttributes(cuts: SplitOptions): Readonly<Record<string, string | number | undefined>> {
  if (cuts.kind === 'fixed') return { delimited: 0 };
  const { delimiters, qualifier, consecutive } = cuts;
  const signs: readonly string[] = Object.values(usualDelimiters);
  const other = [...delimiters].find(sign => !signs.includes(sign));
  const isSet = (sign: string) => delimiters.includes(sign);
  return {
    tab: isSet('\t') ? undefined : 0,
    space: isSet(' ') ? 1 : undefined,
    comma: isSet(',') ? 1 : undefined,
    semicolon: isSet(';') ? 1 : undefined,
    consecutive: consecutive ? 1 : undefined,
    qualifier: qualifier === '"' ? undefined : qualifier === "'" ? 'singleQuote' : 'none',
    delimiter: other,
  };
}
