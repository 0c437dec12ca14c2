// Background duties: each has its turn, and the failure of one never stops the next.

export type Duty = readonly [name: string, run: () => unknown];

export async function runDuties(duties: readonly Duty[]): Promise<void> {
  for (const [name, run] of duties) {
    try {
      await run();
    } catch (error) {
      console.warn(`[kestro] ${name} failed`, error);
    }
  }
}
