// Asks how many of the largest or smallest values a filter shows.
import { Input, Select } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import type { FilterMenu } from '#pages/sheet/worker/actions/lists/sort-and-filter.ts';
import { tr } from '#types/tr.ts';

/**
 * Asks for a ranking filter: which end, how many, and whether that number counts items or percent.
 * An existing filter of this kind supplies the first values. The number is kept as typed and
 * converted at each render, and agreeing sends it to the worker as the column's new filter.
 */
type Asked = Pick<FilterMenu, 'place' | 'filter'>;

export function openTopFilter(view: SheetEditor, asked: Asked): void {
  view.openDialog(() => <TopFilter view={view} {...asked} />);
}

function TopFilter({ view, place, filter }: Asked & { readonly view: SheetEditor }) {
  // A filter of another kind has none of these fields, so the dialog then begins with the top 10
  // items.
  const stored = filter?.kind === 'top10' ? filter : { top: true, percent: false, value: 10 };
  const [top, setTop] = useState(stored.top);
  const [percent, setPercent] = useState(stored.percent);
  // Held as text so that the field can be empty or half typed in between.
  const [text, setText] = useState(String(stored.value));
  // An empty field gives 0, which is below the minimum, and 2.5 is refused for not being whole.
  const value = Number(text);
  // The limit follows the unit: 200 is fine for items, but after a switch to percent it stays in
  // the field and blocks agreement until it is lowered.
  const most = percent ? 100 : 500;
  return (
    <AskedDialog
      view={view}
      title={tr('Top 10 AutoFilter')}
      width={420}
      valid={Number.isInteger(value) && value >= 1 && value <= most}
      agree={() => view.client.run('filterColumn', place, { kind: 'top10', top, percent, value })}
    >
      <div className="condition-row">
        <Select
          aria-label={tr('End ¦of a ranking')}
          value={top ? 'top' : 'bottom'}
          onChange={(_, chosen) => setTop(chosen.value === 'top')}
        >
          <option value="top">{tr('Top')}</option>
          <option value="bottom">{tr('Bottom')}</option>
        </Select>
        <Input
          autoFocus
          type="number"
          min={1}
          max={most}
          aria-label={tr('Number ¦how many')}
          value={text}
          onChange={(_, next) => setText(next.value)}
        />
        <Select
          aria-label={tr('Unit')}
          value={percent ? 'percent' : 'items'}
          onChange={(_, chosen) => setPercent(chosen.value === 'percent')}
        >
          <option value="items">{tr('Items')}</option>
          <option value="percent">{tr('Percent')}</option>
        </Select>
      </div>
    </AskedDialog>
  );
}
