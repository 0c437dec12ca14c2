// Values computed from parts, kept for as long as the parts that they were computed from stay as they are.
import type { InflationBudget, InflationClaim } from '#core/part/inflation-budget.ts';

interface DerivedValue {
  readonly value: unknown;
  /** The other parts that the value was computed from. */
  readonly reads: readonly string[];
  /** What was inflated from embedded packages to compute it. */
  readonly claims: readonly InflationClaim[];
  readonly limited: boolean;
}

export class DerivedValues {
  readonly #byPart = new Map<string, Map<string, DerivedValue>>();
  readonly #budget: InflationBudget;

  constructor(budget: InflationBudget) {
    this.#budget = budget;
  }

  /** The value kept for a part under a key; computed when there is none. A `compute` that throws keeps nothing. */
  get<T>(part: string, key: string, compute: () => T, reads: readonly string[]): T {
    let values = this.#byPart.get(part);
    let held = values?.get(key);
    if (held === undefined) {
      held = { ...this.#budget.capture(compute), reads };
      values = this.#byPart.get(part);
      if (values === undefined) this.#byPart.set(part, (values = new Map()));
      values.set(key, held);
    }
    // Charged again, so that a value computed from this one knows what it rests on.
    if (held.claims.length > 0 || held.limited) this.#budget.retain(held.claims, held.limited);
    return held.value as T;
  }

  /** Forgets what was computed from a part. */
  drop(part: string): void {
    this.#byPart.delete(part);
    const folded = part.toLowerCase();
    for (const values of this.#byPart.values()) {
      for (const [key, { reads }] of values) {
        if (reads.some(read => read.toLowerCase() === folded)) values.delete(key);
      }
    }
  }

  /** Takes over what an earlier version of the package computed from parts that are `unchanged`. */
  adopt(earlier: DerivedValues, unchanged: (part: string) => boolean): void {
    for (const [part, values] of earlier.#byPart) {
      if (!unchanged(part)) continue;
      const kept = [...values].filter(([, { limited, reads }]) => !limited && reads.every(unchanged));
      for (const [, { claims }] of kept) this.#budget.retain(claims);
      if (kept.length > 0) this.#byPart.set(part, new Map(kept));
    }
  }
}
