// The words beside a linked value in its workbook, by which it is found again there: the document keeps them as variables.

import type { RangeLabels } from '#core/linked-files/range-labels.ts';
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

const namesFor = (cells: string) => ({ last: `Row of ${cells}`, end: `Column of ${cells}` });

/** Nothing for values that another program linked. */
export function labelsOfValue(
  { package: pkg, part }: WordDocumentModel,
  cells: string,
): RangeLabels | undefined {
  const variables = children(child(relatedRoot(pkg, part, 'settings'), 'docVars'), 'docVar');
  const textOf = (name: string) =>
    attrIfAny(
      variables.find(each => attr(each, 'name') === name),
      'val',
    );
  const names = namesFor(cells);
  const [last, end] = [textOf(names.last), textOf(names.end)];
  return last === undefined || end === undefined ? undefined : { first: '', last, end };
}

/**
 * The way to write the cells that doesn't stand for others yet: those of an older link may have moved on since, and still be
 * named by the place where they were.
 */
export const unusedReference = (
  model: WordDocumentModel,
  ways: readonly [string, ...string[]],
  { last, end }: RangeLabels,
): string =>
  ways.find(way => {
    const kept = labelsOfValue(model, way);
    return !kept || (kept.last === last && kept.end === end);
  }) ?? ways[0];

export const keepValueLabels =
  (cells: string, labels: RangeLabels): WordCommand =>
  edit => {
    const root = writeMainPart(edit, 'settings');
    if (!first(root, 'docVars')) setSetting(root, 'docVars', {});
    const variables = opened(first(root, 'docVars')!);
    const prefix = prefixOfRoot(root);
    const names = namesFor(cells);
    for (const key of ['last', 'end'] as const) {
      const old = elements(variables, 'docVar').find(each => attribute(each, 'name') === names[key]);
      if (old) remove(variables, old);
      const values = { [`${prefix}:name`]: names[key], [`${prefix}:val`]: labels[key] };
      variables.children.push(create(`${prefix}:docVar`, values));
    }
    return undefined;
  };
