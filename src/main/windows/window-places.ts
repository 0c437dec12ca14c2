// Where each window stood, for the next launch: the browser remembers the place of one alone.

import { writeAtomically } from '#main/files/atomic/write.ts';
import { readJsonState } from '#main/files/stores/json-state.ts';
import { Turns } from '#shared/turns.ts';
import type { Bounds, WindowState } from '#shell/shell.ts';

export interface WindowPlace {
  /** As it is when it neither fills its display nor is out of sight. */
  readonly bounds?: Bounds | undefined;
  readonly state: WindowState;
}

/** Whether a window that fills its display does so where it stood before. */
const holds = (display: Bounds, { x, y, width, height }: Bounds): boolean =>
  x + width / 2 >= display.x &&
  x + width / 2 < display.x + display.width &&
  y + height / 2 >= display.y &&
  y + height / 2 < display.y + display.height;

type Places = Readonly<Record<string, WindowPlace>>;

const isBounds = (value: unknown): boolean =>
  value === undefined ||
  ['x', 'y', 'width', 'height'].every(side => Number.isFinite((value as Record<string, unknown>)?.[side]));

const isPlaces = (value: unknown): value is Places =>
  typeof value === 'object' && value !== null && Object.values(value).every(place => isBounds(place?.bounds));

export class WindowPlaces {
  readonly #file: string;
  readonly #turns = new Turns();

  constructor(file: string) {
    this.#file = file;
  }

  /** By their slots. */
  async read(): Promise<Places> {
    return (await readJsonState(this.#file, isPlaces)) ?? {};
  }

  /** Never fails: a lost place is no reason to disturb anybody. */
  keep(slot: number, { bounds, state }: WindowPlace): Promise<void> {
    if (state === 'minimized') return Promise.resolve();
    return this.#turns
      .run(this.#file, async () => {
        const places = await this.read();
        const before = places[slot]?.bounds;
        const isThere = state !== 'normal' && before && bounds && holds(bounds, before);
        const place = { bounds: isThere ? before : bounds, state };
        await writeAtomically(this.#file, JSON.stringify({ ...places, [slot]: place }));
      })
      .catch(error => console.warn('[kestro] could not keep the place of a window', error));
  }
}
