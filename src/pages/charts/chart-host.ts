// What an editor answers about its charts. It gets the gallery, the tab, the menu and the panes for them.
import type { CarriedChart } from '#charts/create/carried-chart.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import type { ShownSources } from '#charts/data/shown-sources.ts';
import type { ChartFormName } from '#charts/design/forms.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import type { ChartFacts } from '#charts/edit/facts/chart-facts.ts';
import type { ChartPlaces } from '#charts/model/places.ts';
import type { ObjectEditor } from '#pages/shared/objects/object-editor.ts';

export interface ChartHost {
  readonly objects: ObjectEditor;
  /** The slide or sheet in front, where objects of several have the same ids. */
  where?(): string | number | undefined;
  /** Of the only selected object, where that is a chart. */
  facts(): ChartFacts | undefined;
  insert(form: ChartFormName): void | Promise<void>;
  /** `name` is that of the undo step. */
  edit(name: string, change: ChartEdit): void;
  /** Where the series come from, or would after a change of the data; fails where that is refused. */
  sources(after?: ChartEdit): Promise<ShownSources>;
  /** As `edit`, and fails where the data are refused. */
  takeData(name: string, change: ChartEdit): Promise<unknown>;
  /** Where the elements of the selected chart lie. */
  places(): Promise<ShownPlaces | undefined>;
  /** The selected chart for documents of other kinds, and one that was copied there. */
  carry?(): Promise<CarriedChart | undefined>;
  paste?(chart: CarriedChart): Promise<void>;
  /** Shows the pane in which the chosen element is formatted. */
  openFormat(): void;
  /** For charts that have a workbook of their own. */
  readonly data?: ChartDataHost;
}

/** In a box of that size. */
export interface ShownPlaces {
  readonly places: ChartPlaces;
  readonly width: number;
  readonly height: number;
}

/** The cells behind a chart, and those of them that it shows. */
export interface ChartBook {
  readonly bytes: Uint8Array;
  readonly chart: {
    readonly sources: readonly SeriesSource[];
    /** Series that the chart keeps out of sight. */
    readonly hidden: readonly SeriesSource[];
    readonly form?: ChartFormName | undefined;
    /** For each series, hidden ones behind the others, the points that look or are labelled in their own way. */
    readonly ownPoints: readonly (readonly number[])[];
    readonly showsHidden: boolean;
    /** What it names besides these. */
    readonly others: readonly string[];
  };
}

export interface LinkedData {
  readonly address: string;
  readonly updatesItself: boolean;
}

export interface ChartDataHost {
  /** Names the selected chart; nothing where none is selected. */
  chart(): string | undefined;
  /** Whether the last step of the document put the selected chart in: taking it back takes the chart away. */
  isNew(): boolean;
  /** Takes the last step of the document back, or makes it again. */
  step(way: 'undo' | 'redo'): void;
  /** The chart's workbook as it stands now; nothing where its numbers are all that was kept. */
  workbook(): Promise<ChartBook | undefined>;
  /** The chart shows these series from now on. */
  show(series: readonly SeriesSource[]): void;
  docId(): string;
  /** Whether the chart shows what the cells that it brought along hold. */
  isCurrent(): Promise<boolean>;
  /** The file that the chart takes its numbers from; nothing where it brought them along. */
  linked(): Promise<LinkedData | undefined>;
  /** As `link` and `linkSource` of an edit. Fails where the chart can't take them over. */
  follow(workbook: string | null, source?: string): Promise<void>;
  /** The linked chart takes over what its file holds whenever the document is opened. */
  updateItself(isOn: boolean): void;
  /**
   * What gives the selected chart its workbook back as one step, whatever is selected by then; with what it names there
   * where these cells lie elsewhere now.
   */
  taker(): (
    workbook: Uint8Array,
    moved?: Pick<ChartEdit, 'series' | 'moved' | 'hidden'>,
  ) => void | Promise<void>;
  open(): void;
  /** Somebody types into the cells: a copy against a crash has to come. */
  typing(): void;
  /** The chart's cells while they show. */
  cells?: ChartCells | undefined;
}

export interface ChartCells {
  /** Settles when the chart has all that was typed. An `automatic` save doesn't end an entry that isn't finished. */
  finish(automatic?: boolean): Promise<void>;
  /** What stands in a cell that is still open. */
  readonly typed: string | undefined;
  /** The workbook with that; nothing where no cell is open. */
  draft(): Promise<Uint8Array | undefined>;
}
