// Consolidate: the cells of several places, and how they are summed up into one.
import { choicesOf, type FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { summaries } from '#pages/sheet/pivots/summaries.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import type { SummaryKind } from '#xlsx/pivots/model/definition.ts';

/**
 * All these fields are built at once, since the form's fields are fixed when it opens; the `when`
 * of each decides whether it shows.
 */
const mostSources = 20;

/** A further field for cells is there once the one before it is filled. */
export async function openConsolidate(view: SheetEditor): Promise<void> {
  // Without an earlier consolidation this is nullish, and each field below then has its own
  // default: empty places, `sum`, and switches that are off.
  const last = await view.client.run('consolidation');
  // Pads the earlier places with empty texts up to the limit, so that position in this list, field
  // id and label stay in step. Places beyond the limit would be dropped.
  const sources = Array.from({ length: mostSources }, (_, at) => last?.sources[at] ?? '');
  const idOf = (at: number) => `source${at}`;
  // The first field has no condition. Each later one looks at the field before it: `source2` needs
  // text in `source1`.
  const references = sources.map(
    (value, at): FormField => ({
      id: idOf(at),
      label: at === 0 ? tr('References') : tr('Reference {number}', { number: at + 1 }),
      kind: 'range',
      value,
      optional: true,
      isWide: true,
      ...(at > 0 && { when: form => Boolean(form[idOf(at - 1)]) }),
    }),
  );
  const summary = last?.summary ?? 'sum';
  const choices = choicesOf(summaries);
  const groups = [
    { fields: [{ id: 'summary', label: tr('Function'), kind: 'choice', value: summary, choices } as const] },
    { fields: references },
    {
      label: tr('Use labels in'),
      fields: [
        { id: 'topRow', label: tr('Top row'), kind: 'switch', value: last?.topRow ?? false },
        { id: 'leftColumn', label: tr('Left column'), kind: 'switch', value: last?.leftColumn ?? false },
        {
          id: 'links',
          label: tr('Create links to source data'),
          kind: 'switch',
          value: last?.links ?? false,
        },
      ] as const,
    },
  ];
  // A field missing from `changed` keeps the value the form opened with. `??` and the tests for
  // `undefined` let an emptied text or a switch turned off count as an answer. One leading `=` is
  // cut, so `=A1:B2` is sent as `A1:B2`, and places left empty are not sent.
  openForm(view, tr('Consolidate'), groups, changed =>
    view.client.edit({
      op: 'consolidate',
      sources: sources
        .map((value, at) => String(changed[idOf(at)] ?? value).replace(/^=/, ''))
        .filter(text => text !== ''),
      summary: (changed.summary ?? summary) as SummaryKind,
      topRow: changed.topRow === undefined ? (last?.topRow ?? false) : changed.topRow === true,
      leftColumn:
        changed.leftColumn === undefined ? (last?.leftColumn ?? false) : changed.leftColumn === true,
      links: changed.links === undefined ? (last?.links ?? false) : changed.links === true,
    }),
  );
}
