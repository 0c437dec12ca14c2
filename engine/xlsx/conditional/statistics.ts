// What rules ask of all the cells that they cover: the numbers in order, their average, and how often a value comes.
import { fifteenDigits } from '#xlsx/formula/values/rounding.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import type { Stop } from './read-rules.ts';

export class Statistics {
  /** In ascending order. */
  readonly numbers: readonly number[];
  readonly average: number;
  readonly deviation: number;
  readonly #counts = new Map<string, number>();

  constructor(cells: CellGrid, ranges: readonly Range[]) {
    const numbers: number[] = [];
    for (const range of ranges) {
      cells.forEachValue(range, (_row, _column, value, isError) => {
        if (value === null || value === '') return;
        if (typeof value === 'number' && !isError) numbers.push(value);
        const key = countKey(value);
        this.#counts.set(key, (this.#counts.get(key) ?? 0) + 1);
      });
    }
    this.numbers = numbers.sort((one, other) => one - other);
    const count = Math.max(numbers.length, 1);
    this.average = numbers.reduce((sum, value) => sum + value, 0) / count;
    this.deviation = Math.sqrt(
      numbers.reduce((sum, value) => sum + (value - this.average) ** 2, 0) / Math.max(count - 1, 1),
    );
  }

  count(value: string | number | boolean): number {
    return this.#counts.get(countKey(value)) ?? 0;
  }

  /** The number at which a stop lies; nothing where the cells hold no numbers or the stop can't be read. */
  threshold({ type, value }: Stop, evaluate: (formula: string) => unknown): number | undefined {
    const { numbers } = this;
    if (numbers.length === 0) return undefined;
    const [least, most] = [numbers[0], numbers.at(-1)!];
    const read = () => {
      const result = isFormula({ value }) ? evaluate(value) : Number(value);
      return typeof result === 'number' && Number.isFinite(result) ? result : undefined;
    };
    switch (type) {
      case 'min':
        return least;
      case 'max':
        return most;
      case 'autoMin':
        return Math.min(0, least);
      case 'autoMax':
        return Math.max(0, most);
      case 'percent': {
        const share = read();
        return share === undefined ? undefined : least + ((most - least) * share) / 100;
      }
      case 'percentile': {
        const share = read();
        if (share === undefined) return undefined;
        const at = Math.min(Math.max(((numbers.length - 1) * share) / 100, 0), numbers.length - 1);
        const before = Math.floor(at);
        const next = numbers[Math.min(before + 1, numbers.length - 1)];
        return numbers[before] + (next - numbers[before]) * (at - before);
      }
      default:
        return read();
    }
  }
}

/** Whether other cells decide where a stop lies; any type but the least and the most may leave it to them. */
export const isFormula = ({ value }: Pick<Stop, 'value'>): boolean => !Number.isFinite(Number(value));

/** A number and the text that looks like it are the same. */
const countKey = (value: string | number | boolean) =>
  String(typeof value === 'number' ? fifteenDigits(value) : value).toLocaleLowerCase();
