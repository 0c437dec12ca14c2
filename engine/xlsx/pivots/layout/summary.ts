// All that can be told of the records of one cell, gathered in one pass; parts of a whole can be put together.
import type { SummaryKind } from '#xlsx/pivots/model/definition.ts';

export class Summary {
  count = 0;
  numbers = 0;
  error: string | undefined;
  #sum = 0;
  /** What the sum lost to rounding. */
  #lost = 0;
  #most = Number.NEGATIVE_INFINITY;
  #least = Number.POSITIVE_INFINITY;
  #product = 1;
  #mean = 0;
  /** The squares of the distances from the mean. */
  #squares = 0;

  addNumber(value: number): void {
    this.count++;
    this.numbers++;
    this.#addToSum(value);
    if (value > this.#most) this.#most = value;
    if (value < this.#least) this.#least = value;
    this.#product *= value;
    const distance = value - this.#mean;
    this.#mean += distance / this.numbers;
    this.#squares += distance * (value - this.#mean);
  }

  #addToSum(value: number): void {
    const sum = this.#sum + value;
    this.#lost += Math.abs(this.#sum) >= Math.abs(value) ? this.#sum - sum + value : value - sum + this.#sum;
    this.#sum = sum;
  }

  /** Takes in what another one has gathered. */
  join(other: Summary): void {
    this.error ??= other.error;
    this.count += other.count;
    if (other.numbers === 0) return;
    const numbers = this.numbers + other.numbers;
    const distance = other.#mean - this.#mean;
    this.#squares += other.#squares + (distance * distance * this.numbers * other.numbers) / numbers;
    this.#mean += (distance * other.numbers) / numbers;
    this.numbers = numbers;
    this.#addToSum(other.#sum);
    this.#lost += other.#lost;
    this.#most = Math.max(this.#most, other.#most);
    this.#least = Math.min(this.#least, other.#least);
    this.#product *= other.#product;
  }

  /** Puts the sum of another one to its own, or takes it away; what else is known of the other gets lost. */
  joinSum(other: Summary, sign: 1 | -1): void {
    this.error ??= other.error;
    this.count += other.count;
    this.numbers += other.numbers;
    this.#addToSum(sign * (other.#sum + other.#lost));
  }

  /** Nothing where there is nothing to calculate with. */
  result(kind: SummaryKind): number | string | undefined {
    if (kind !== 'count' && kind !== 'countNums' && this.error !== undefined) return this.error;
    const { numbers } = this;
    switch (kind) {
      case 'count':
        return this.count || undefined;
      case 'countNums':
        return numbers;
      case 'sum':
        // Of blank cells alone there is no sum.
        return this.count > 0 ? this.#sum + this.#lost : undefined;
      case 'average':
        return numbers > 0 ? (this.#sum + this.#lost) / numbers : undefined;
      case 'max':
        return numbers > 0 ? this.#most : undefined;
      case 'min':
        return numbers > 0 ? this.#least : undefined;
      case 'product':
        return numbers > 0 ? this.#product : undefined;
      default:
        return this.#spread(kind);
    }
  }

  #spread(kind: 'stdDev' | 'stdDevp' | 'var' | 'varp'): number | string {
    const isWhole = kind.endsWith('p');
    const { numbers } = this;
    if (numbers < (isWhole ? 1 : 2)) return '#DIV/0!';
    const variance = this.#squares / (isWhole ? numbers : numbers - 1);
    return kind.startsWith('std') ? Math.sqrt(variance) : variance;
  }
}
