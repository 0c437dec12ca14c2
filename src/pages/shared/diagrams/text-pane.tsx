// The texts of the selected diagram as an outline: a row for each item, typed into as in a list.
import { Button } from '@fluentui/react-components';
import { type KeyboardEvent, useEffect, useLayoutEffect, useReducer, useRef, useState } from 'react';
import type { DocumentView, ViewHost } from '#pages/shared/document-view.ts';
import type { SidePane } from '#pages/shared/editor/side-panes.ts';
import { letterKeys } from '#pages/shared/objects/place/inner-text.ts';
import { useStore } from '#pages/shared/store.ts';
import { tr } from '#types/tr.ts';
import type { DiagramDesk } from './diagram-desk.ts';
import { OutlineRows } from './outline-rows.ts';
import { type OutlineRow, rowKey } from './row-keys.ts';

interface ShownBeside {
  readonly view: Pick<DocumentView, 'state' | 'subscribe'> & { focus(): void };
  readonly desk: DiagramDesk;
  readonly host: Pick<ViewHost, 'showError'>;
}

/** `around` is asked when the pane shows: the view may still be in the making. */
export const diagramTextPane = (around: () => ShownBeside): SidePane => ({
  id: 'smartArtText',
  title: tr('Text Pane'),
  icon: 'TextBulletListTree',
  side: 'left',
  suits: () => around().desk.host.diagram() !== undefined,
  entered: () => around().desk.write(),
  body: () => <DiagramText {...around()} />,
});

function DiagramText({ view, desk, host }: ShownBeside) {
  useStore(view);
  const diagram = desk.host.diagram();
  return diagram && <Outline key={diagram} view={view} desk={desk} host={host} diagram={diagram} />;
}

function Outline({ view, desk, host, diagram }: ShownBeside & { readonly diagram: string }) {
  const [outline] = useState(() => new OutlineRows(desk.host, diagram, error => void host.showError(error)));
  const [, drawAgain] = useReducer((count: number) => count + 1, 0);
  const list = useRef<HTMLUListElement>(null);
  /** The row that gets the keyboard once it is there, and whether the caret stands before its text. */
  const wanted = useRef<{ readonly key: string; readonly atStart: boolean }>(undefined);
  useLayoutEffect(() => {
    const { key, atStart } = wanted.current ?? {};
    const row = key && list.current?.querySelector<HTMLTextAreaElement>(`[data-row="${CSS.escape(key)}"]`);
    if (!row) return;
    wanted.current = undefined;
    const place = atStart ? 0 : row.value.length;
    row.focus();
    row.setSelectionRange(place, place);
  });
  const rows = outline.rows();
  useEffect(() => {
    if (!desk.takesKeyboard(diagram)) return;
    const chosen = rows.find(({ item }) => item.id === desk.chosen) ?? rows[0];
    go(chosen?.key);
  });
  const go = (key: string | undefined, atStart = false) => {
    if (key === undefined) return;
    wanted.current = { key, atStart };
    drawAgain();
  };
  /** Once an edit is done, unless the person went elsewhere meanwhile. */
  const goOn = (key: string | undefined) => {
    const { activeElement } = document;
    if (activeElement === document.body || activeElement?.closest('.diagram-text')) go(key);
  };
  /** A field that goes to another place in the list loses the keyboard. */
  const stay = (key: string) => {
    if (!list.current?.contains(document.activeElement)) goOn(key);
  };
  const press = (event: KeyboardEvent<HTMLTextAreaElement>, row: OutlineRow) => {
    const meant = rowKey(event, event.currentTarget, row, rows);
    if (!meant) return;
    event.preventDefault();
    event.stopPropagation();
    if (meant.do === 'leave') view.focus();
    else if (meant.do === 'go') go(meant.to);
    else if (desk.host.readOnly) return;
    else if (meant.do === 'split') go(outline.split(row, meant.before, meant.after), true);
    else if (meant.do === 'delete') go(outline.delete(row.key));
    else if (meant.do === 'deleteNext') {
      outline.delete(meant.row);
      go(row.key);
    } else void outline.move(row.key, meant.name, meant.how).then(() => stay(row.key));
  };
  const add = async () => {
    await desk.add(tr('Add Shape'), { do: 'add', place: 'after' }).catch(error => host.showError(error));
    goOn(outline.rows().at(-1)?.key);
  };
  return (
    <div className="diagram-text">
      {/* What is typed here goes into the document at once, which takes it back, too. */}
      <ul ref={list} aria-label={tr('Text Pane')} data-beside={keys}>
        {rows.map(row => (
          <Row key={row.key} row={row} desk={desk} outline={outline} press={event => press(event, row)} />
        ))}
      </ul>
      <Button appearance="subtle" disabled={desk.host.readOnly} onClick={() => void add()}>
        {tr('Add Shape')}
      </Button>
    </div>
  );
}

/** Those of letters are for the row, or for the shape that shows it. */
const keys = `edit.undo edit.redo ${letterKeys}`;

interface RowProps {
  readonly row: OutlineRow;
  readonly desk: DiagramDesk;
  readonly outline: OutlineRows;
  readonly press: (event: KeyboardEvent<HTMLTextAreaElement>) => void;
}

function Row({ row, desk, outline, press }: RowProps) {
  const { key, item } = row;
  const field = useRef<HTMLTextAreaElement>(null);
  useEffect(() => {
    const { current } = field;
    if (!current) return;
    if (current.value !== item.text) current.value = item.text;
    if (current === document.activeElement) desk.choose(item.id);
  });
  return (
    <li className="diagram-row" style={{ paddingLeft: 4 + item.level * 18 }}>
      <span aria-hidden className="diagram-bullet" data-assistant={item.type === 'asst' || undefined} />
      <textarea
        ref={field}
        rows={1}
        data-row={key}
        defaultValue={item.text}
        readOnly={desk.host.readOnly}
        placeholder={tr('[Text]')}
        aria-label={tr('Item on level {level}', { level: item.level + 1 })}
        onFocus={() => desk.choose(item.id)}
        onInput={event => void outline.type(key, event.currentTarget.value)}
        onKeyDown={press}
      />
    </li>
  );
}
