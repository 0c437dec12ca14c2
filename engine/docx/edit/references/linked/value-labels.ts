// The words around linked cells in their workbook, by which they are found again there: the document keeps them as variables.

import { fileNameOf } from '#core/linked-files/linked-file.ts';
import { type RangeLabels, readUnnamed, writtenUnnamed } from '#core/linked-files/range-labels.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { attr, attrIfAny, child, children } from '#core/xml/node.ts';
import { writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import { setSetting } from '#docx/edit/review/track-setting.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { relatedRoot } from '#docx/read/scope.ts';
import type { LinkedTable } from './linked-tables.ts';

/** Several workbooks may have a value in the same cell. */
type LinkedValue = Pick<LinkedTable, 'file'> & { readonly cells: string };

const namesFor = (value: string) => ({
  last: `Row of ${value}`,
  end: `Column of ${value}`,
  first: `Place of ${value}`,
  above: `Heading of ${value}`,
  unnamed: `Lines of ${value}`,
});

const nameOf = ({ file, cells }: LinkedValue) => `${cells} in ${fileNameOf(file)}`;

/** Nothing for cells that another program linked. */
export function labelsOfValue(
  { package: pkg, part }: WordDocumentModel,
  value: LinkedValue,
): RangeLabels | undefined {
  const variables = children(child(relatedRoot(pkg, part, 'settings'), 'docVars'), 'docVar');
  const textOf = (name: string) =>
    attrIfAny(
      variables.find(each => attr(each, 'name') === name),
      'val',
    );
  // Older documents have them without the file.
  for (const names of [nameOf(value), value.cells].map(namesFor)) {
    const [last, end] = [textOf(names.last), textOf(names.end)];
    const [first = '', above = ''] = [textOf(names.first), textOf(names.above)];
    if (last !== undefined && end !== undefined)
      return { first, last, end, ...(above && { above }), ...readUnnamed(textOf(names.unnamed)) };
  }
  return undefined;
}

/**
 * The way to write the cells that doesn't stand for others yet: those of an older link may have moved on since, and still be
 * named by the place where they were.
 */
export const unusedReference = (
  model: WordDocumentModel,
  file: string,
  ways: readonly [string, ...string[]],
  { first, last, end }: RangeLabels,
): string =>
  ways.find(cells => {
    const kept = labelsOfValue(model, { file, cells });
    return !kept || (kept.first === first && kept.last === last && kept.end === end);
  }) ?? ways[0];

export const keepValueLabels =
  (value: LinkedValue, labels: RangeLabels): WordCommand =>
  edit => {
    const root = writeMainPart(edit, 'settings');
    if (!first(root, 'docVars')) setSetting(root, 'docVars', {});
    const variables = opened(first(root, 'docVars')!);
    const prefix = prefixOfRoot(root);
    const names = namesFor(nameOf(value));
    for (const key of ['last', 'end', 'first', 'above', 'unnamed'] as const) {
      const old = elements(variables, 'docVar').find(each => attribute(each, 'name') === names[key]);
      if (old) remove(variables, old);
      const label = key === 'unnamed' ? writtenUnnamed(labels) : (labels[key] ?? '');
      if (label === '' && key !== 'last' && key !== 'end') continue;
      const values = { [`${prefix}:name`]: names[key], [`${prefix}:val`]: label };
      variables.children.push(create(`${prefix}:docVar`, values));
    }
    return undefined;
  };
