// Layouts for templates that lack them: in the master's look, with the usual places.
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { copyParts } from '#pptx/edit/batch/run-batch.ts';
import { layoutOfForm } from '#pptx/edit/masters/new-layout.ts';
import type { LayoutRole } from './analyze-layouts.ts';
import { designOf } from './design-of.ts';

const forms: Readonly<Record<Exclude<LayoutRole, 'other'>, string>> = {
  cover: 'Title Slide',
  section: 'Section Header',
  titleContent: 'Title and Content',
  titleOnly: 'Title Only',
  twoContent: 'Two Content',
  closing: 'Title Slide',
  blank: 'Blank',
};

/** The part of the layout; nothing without a master, or for a role that says nothing of its places. */
export function makeLayoutFor(builder: PptxBuilder, role: LayoutRole, lang: string): string | undefined {
  const master = designOf(builder);
  if (!master || role === 'other') return undefined;
  const scope = new EditScope(builder, copyParts(builder.parts));
  return layoutOfForm(scope, master.partPath, { name: forms[role], lang });
}
