// Panes that look after cells: those that somebody watches, and what keeps people from using the workbook.
import { useEffect, useRef, useState } from 'react';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { openAltText } from '#pages/shared/objects/commands/alt-text.ts';
import { useStore } from '#pages/shared/store.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import type { AccessibilityIssue, AccessibilityRule } from '#xlsx/calculation/audit/accessibility.ts';

/**
 * Keeps no list of its own. Rows are read from `sheet.watched` at each render, while adding,
 * opening and removing go out by name through `client.run`. Until there is a sheet, the list
 * counts as empty and the hint shows.
 */
function WatchPane({ view }: { readonly view: SheetEditor }) {
  useStore(view);
  const { client, sheet } = view;
  const rows = sheet?.watched ?? [];
  // One named cell is enough to bring in the name column for all rows. The sheet headings must
  // span the same number of columns, hence their `colSpan` of 5 with names and 4 without.
  const hasNames = rows.some(({ name }) => name !== '');
  const add = async () => {
    // The answer is the number of cells beyond the 500 that one call accepts: with 620 cells
    // selected, 500 are added and the notice speaks of 120.
    const left = await client.run('watchCells');
    if (left > 0) view.host.notify(tr('{count} cells were too many to be watched.', { count: left }));
  };
  // Grouping by sheet can change the order of rows, so removal passes the row's own `index` and
  // not its position in the table. Apostrophes in a sheet name are doubled inside the quotes: B3
  // on `Bob's` is opened as `'Bob''s'!B3`.
  return (
    <div className="check-pane">
      <button type="button" className="comment-new" onClick={() => view.do(add())}>
        {tr('Add Watch')}
      </button>
      {rows.length === 0 && (
        <p>{tr('Select cells and add them: their values show here, wherever you work.')}</p>
      )}
      {rows.length > 0 && (
        <table className="watched-cells">
          <thead>
            <tr>
              <th>{tr('Cell')}</th>
              {hasNames && <th>{tr('Name')}</th>}
              <th>{tr('Value')}</th>
              <th>{tr('Formula')}</th>
              <th />
            </tr>
          </thead>
          {[...Map.groupBy(rows, row => row.sheet)].map(([on, own]) => (
            <tbody key={on}>
              <tr>
                <th colSpan={hasNames ? 5 : 4} scope="rowgroup">
                  {on}
                </th>
              </tr>
              {own.map(({ index, cell, name, value, formula }) => (
                <tr key={cell}>
                  <td>
                    <button
                      type="button"
                      onClick={() =>
                        view.do(client.run('openPlace', `'${on.replaceAll("'", "''")}'!${cell}`))
                      }
                    >
                      {cell}
                    </button>
                  </td>
                  {hasNames && <td title={name}>{name}</td>}
                  <td title={value}>{value}</td>
                  <td title={formula}>{formula}</td>
                  <td>
                    <button
                      type="button"
                      aria-label={tr('Delete the watch of {cell}', { cell })}
                      onClick={() => view.do(client.run('unwatchCell', index))}
                    >
                      ×
                    </button>
                  </td>
                </tr>
              ))}
            </tbody>
          ))}
        </table>
      )}
    </div>
  );
}

/**
 * The first text becomes the heading of a section, the second the paragraph below it. A rule added
 * to `AccessibilityRule` needs an entry here, or the record no longer type-checks.
 */
const rules: Readonly<Record<AccessibilityRule, readonly [label: string, help: string]>> = {
  altText: [
    tr('Missing alternative text'),
    tr('People who listen to the workbook don’t learn what the object shows.'),
  ],
  headerRow: [tr('Table without a header row'), tr('Nobody is told what the columns hold.')],
  merged: [tr('Merged cells in a table'), tr('Merged cells are hard to move through with the keyboard.')],
  sheetName: [tr('Sheet with its first name'), tr('A name that says what is on the sheet helps to find it.')],
  contrast: [tr('Hard-to-read text contrast'), tr('The text’s color is too close to that behind it.')],
};

function AccessibilityPane({ view }: { readonly view: SheetEditor }) {
  useStore(view);
  const { client, sheet } = view;
  // Stays undefined until the first search has answered. The message that nothing was found needs
  // an empty array, so it can't appear too early.
  const [issues, setIssues] = useState<readonly AccessibilityIssue[]>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: looked through again after each change
  useEffect(() => {
    // A change of `generation` within 400 ms clears the waiting timer and starts another. Edits at
    // 0, 150 and 300 ms thus lead to one search, at about 700 ms.
    const timer = setTimeout(() => view.do(client.run('accessibilityIssues').then(setIssues)), 400);
    return () => clearTimeout(timer);
  }, [sheet?.generation]);
  const pane = useRef<HTMLDivElement>(null);
  // The issue that was just mended had the keyboard.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each list may lack it
  useEffect(() => {
    // Focus falls back to the body when the focused button leaves the document. If anything else
    // has the focus, somebody is working there and it must not be taken away.
    if (document.activeElement !== document.body) return;
    const next = pane.current?.querySelector('button');
    if (next) next.focus();
    else view.focus();
  }, [issues]);
  // Sections stand in the order in which their rules first occur in the list, because
  // `Map.groupBy` keeps insertion order.
  const byRule = Map.groupBy(issues ?? [], ({ rule }) => rule);
  const show = async ({ sheet: id, place, rule, label }: AccessibilityIssue) => {
    // `selectCell` takes a row and column but no sheet, so the issue's sheet has to be in front
    // before it runs.
    await client.run('showSheet', id);
    if (place) await client.run('selectCell', place.row, place.column);
    // An issue carries no object id, so for missing alternative text the object is looked up by
    // its name, which is the issue's label. Other rules give `false` here and end with the cell
    // selected.
    const object = rule === 'altText' && view.charts.objects().find(({ name }) => name === label);
    if (!object) return;
    view.charts.select([object.id]);
    openAltText({ view, editor: view.charts }, [object]);
  };
  return (
    <div className="check-pane" ref={pane}>
      {issues?.length === 0 && <p>{tr('No accessibility issues were found.')}</p>}
      {[...byRule].map(([rule, found]) => (
        <section key={rule}>
          <h3>
            {rules[rule][0]} ({found.length})
          </h3>
          <p>{rules[rule][1]}</p>
          <ul>
            {found.map(issue => (
              <li key={`${issue.sheet} ${issue.label}`}>
                <button type="button" onClick={() => view.do(show(issue))}>
                  {issue.label}
                  <small>{sheet?.tabs.find(({ id }) => id === issue.sheet)?.name}</small>
                </button>
              </li>
            ))}
          </ul>
        </section>
      ))}
    </div>
  );
}

/**
 * `body` builds its element only when called. The accessibility search starts in an effect of its
 * pane, so it doesn't run before that pane is mounted.
 */
export const checkPanes = (view: SheetEditor): readonly SidePane[] => [
  {
    id: 'watch',
    title: tr('Watch Window'),
    icon: 'Eye',
    side: 'right',
    body: () => <WatchPane view={view} />,
  },
  {
    id: 'accessibility',
    title: tr('Accessibility'),
    label: tr('Check Accessibility'),
    icon: 'Accessibility',
    side: 'right',
    body: () => <AccessibilityPane view={view} />,
  },
];
