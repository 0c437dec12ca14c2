// What was chosen at the caret for the letters to come.
import { opened, remove } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { runContext } from '#docx/edit/format/format-text.ts';
import { inheritedSwitch, stylesOf } from '#docx/edit/format/inherited-look.ts';
import type { RunChange } from '#docx/edit/format/run-change.ts';
import { allOf } from '#docx/edit/format/run-changes.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';

/** Gives the looks to a new run at the selection. */
export function giveLooks(edit: WordEdit, looks: readonly RunChange[], run: LosslessNode): void {
  const { prefix, document, range } = edit;
  const { node } = document.paragraph(range.start.paragraph)!;
  const properties = opened(ensure(run, `${prefix}:rPr`));
  const inherits = inheritedSwitch(stylesOf(document.model), node, properties);
  allOf(...looks)(properties, { ...runContext(edit), inherits });
  if (first(properties) === undefined) remove(run, properties);
}
