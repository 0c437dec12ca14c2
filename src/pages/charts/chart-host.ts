// What an editor answers about its charts. It gets the gallery, the tab, the menu and the pane for them.
import type { SeriesSource } from '#charts/data/series-sources.ts';
import type { ChartFormName } from '#charts/design/kinds.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import type { ChartFacts } from '#charts/edit/chart-facts.ts';
import type { ObjectEditor } from '#pages/shared/objects/object-editor.ts';

export interface ChartHost {
  readonly objects: ObjectEditor;
  /** Of the only selected object, where that is a chart. */
  facts(): ChartFacts | undefined;
  insert(form: ChartFormName): void | Promise<void>;
  /** `name` is that of the undo step. */
  edit(name: string, change: ChartEdit): void;
  /** Where the series come from. */
  sources(): Promise<readonly SeriesSource[]>;
  /** Shows the cells behind a chart that has a workbook of its own; missing where they lie on the sheet. */
  openData?(): void | Promise<void>;
}
