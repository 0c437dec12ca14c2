// Bounds what a package, and the packages embedded in it, may inflate in all.
import { packageLimits } from '#core/zip/limits.ts';

/** What one directory asked for. Claims are told apart by identity: one is never charged twice. */
export interface InflationClaim {
  readonly entries: number;
  readonly bytes: number;
}

/** What was charged while something was computed. */
export interface Captured<T> {
  readonly value: T;
  readonly claims: readonly InflationClaim[];
  /** Whether the limit was hit: the value may then lack something. */
  readonly limited: boolean;
}

/** A purse of bytes and entries that claims are charged to. */
export class InflationBudget {
  readonly #maxBytes: number;
  readonly #maxEntries: number;
  readonly #held = new Set<InflationClaim>();
  readonly #captures: { readonly claims: Set<InflationClaim>; limited: boolean }[] = [];
  #bytes = 0;
  #entries = 0;

  /** Fails when a maximum is no whole number from 0 to the limit for packages. */
  constructor(maxima: { readonly maxBytes?: number; readonly maxEntries?: number } = {}) {
    const { maxInflatedBytes, maxParts } = packageLimits();
    const { maxBytes = maxInflatedBytes, maxEntries = maxParts } = maxima;
    const sound = (value: number, limit: number) =>
      Number.isSafeInteger(value) && value >= 0 && value <= limit;
    if (!sound(maxBytes, maxInflatedBytes) || !sound(maxEntries, maxParts)) {
      throw new Error('Invalid Office package inflation budget');
    }
    this.#maxBytes = maxBytes;
    this.#maxEntries = maxEntries;
  }

  /** A new budget with the same maxima and nothing charged. */
  fork(): InflationBudget {
    return new InflationBudget({ maxBytes: this.#maxBytes, maxEntries: this.#maxEntries });
  }

  /** Charges the claims that aren't held yet. Fails, charging nothing, when they pass a maximum. */
  retain(claims: Iterable<InflationClaim>, limited = false): void {
    const given = new Set(claims);
    const added = [...given].filter(claim => !this.#held.has(claim));
    const bytes = added.reduce((sum, claim) => sum + claim.bytes, this.#bytes);
    const entries = added.reduce((sum, claim) => sum + claim.entries, this.#entries);
    if (bytes > this.#maxBytes || entries > this.#maxEntries) {
      for (const capture of this.#captures) capture.limited = true;
      throw new Error('Office package inflation limit exceeded');
    }
    this.#bytes = bytes;
    this.#entries = entries;
    for (const claim of added) this.#held.add(claim);
    for (const capture of this.#captures) {
      for (const claim of given) capture.claims.add(claim);
      capture.limited ||= limited;
    }
  }

  /** Runs `compute` and tells every claim that was charged, or charged again, meanwhile. */
  capture<T>(compute: () => T): Captured<T> {
    const capture = { claims: new Set<InflationClaim>(), limited: false };
    this.#captures.push(capture);
    try {
      return { value: compute(), claims: [...capture.claims], limited: capture.limited };
    } finally {
      this.#captures.splice(this.#captures.indexOf(capture), 1);
    }
  }
}
