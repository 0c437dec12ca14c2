// What the formula bar shows and takes while an object is selected: nobody then means the active cell behind it.

import type { AnyChange } from '#charts/edit/element-change.ts';
import type { ChartEditor } from '#pages/charts/chart-editor.ts';
import type { SessionClient } from '#pages/sheet/link/session-client.ts';
import { tr } from '#types/tr.ts';

export interface BarText {
  readonly text: string;
  /** Nothing but shapes with text, titles of charts and single labels can show what a cell says. */
  take?(typed: string): Promise<unknown>;
}

export function barText(client: SessionClient, charts: ChartEditor): BarText | undefined {
  const { objects } = client.state.state() ?? {};
  if (!objects || objects.selected.length === 0) return undefined;
  const { text } = objects;
  if (text) {
    return {
      text: text.link ? `=${text.link}` : '',
      take: typed => client.run('linkText', text.id, typed),
    };
  }
  const { element, host } = charts;
  if (!element || !('text' in element.now) || element.kind === 'drawing') return { text: '' };
  return {
    text: element.now.text ?? '',
    async take(typed) {
      // Who pointed at a cell of another sheet comes back to the chart first.
      await client.run('stopTyping');
      const change: AnyChange = { text: typed || null };
      await host.takeData(tr('Text'), { elements: { [element.name]: change } });
    },
  };
}
