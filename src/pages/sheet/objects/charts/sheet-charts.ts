// The charts of the sheet in front, as the window's tools for charts know them.
import type { ShownSources } from '#charts/data/shown-sources.ts';
import type { ChartFormName } from '#charts/design/forms.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import type { ChartFacts } from '#charts/edit/facts/chart-facts.ts';
import type { ChartHost, ShownPlaces } from '#pages/charts/chart-host.ts';
import type { SessionClient } from '#pages/sheet/link/session-client.ts';
import type { SheetObjects } from '#pages/sheet/objects/sheet-objects.ts';

export class SheetCharts implements ChartHost {
  readonly objects: SheetObjects;
  readonly #client: SessionClient;
  readonly #do: (done: Promise<unknown>) => void;
  #told: ChartFacts | undefined;
  #facts: ChartFacts | undefined;
  #generation = 0;

  readonly #entryTaken: () => Promise<boolean>;
  readonly openFormat: () => void;

  /** `done` shows why something failed. `entryTaken` is `CellTyping.taken`. */
  constructor(
    client: SessionClient,
    objects: SheetObjects,
    done: (done: Promise<unknown>) => void,
    openFormat: () => void,
    entryTaken: () => Promise<boolean>,
  ) {
    this.#entryTaken = entryTaken;
    this.openFormat = openFormat;
    this.#client = client;
    this.objects = objects;
    this.#do = done;
  }

  /**
   * The same record until something is edited, though each state of the worker brings another one: elements may have moved
   * of which nothing else is told.
   */
  facts(): ChartFacts | undefined {
    const { objects, generation = 0 } = this.#client.state.state() ?? {};
    const told = objects?.chart;
    if (told === this.#told) return this.#facts;
    this.#told = told;
    if (generation !== this.#generation || JSON.stringify(told) !== JSON.stringify(this.#facts))
      this.#facts = told;
    this.#generation = generation;
    return this.#facts;
  }

  where(): number | undefined {
    return this.#client.state.state()?.front;
  }

  async insert(form: ChartFormName): Promise<void> {
    if (await this.#entryTaken()) await this.#client.run('insertChart', form);
  }

  places(): Promise<ShownPlaces | undefined> {
    return this.#client.run('placesOfChart');
  }

  edit(name: string, change: ChartEdit): void {
    this.#do(this.takeData(name, change));
  }

  takeData(name: string, change: ChartEdit): Promise<unknown> {
    return this.#client.run('editChart', name, change);
  }

  sources(after?: ChartEdit): Promise<ShownSources> {
    return this.#client.run('sourcesOfChart', after);
  }
}
