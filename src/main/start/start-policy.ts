// What this machine can bear to have prepared before anybody asks for it.
import { availableParallelism, totalmem } from 'node:os';

export interface Hardware {
  /** Bytes. */
  readonly memory: number;
  readonly cores: number;
}

const gib = 1024 ** 3;
const testDevices: Readonly<Record<string, Hardware>> = {
  office2020: { memory: 8 * gib, cores: 4 },
  legacy2017: { memory: 4 * gib, cores: 2 },
  nogpu: { memory: 4 * gib, cores: 2 },
};

/** An automated check may stand in for another machine. */
export function hardware(env: Readonly<Record<string, string | undefined>> = process.env): Hardware {
  const stand =
    env.KESTRO_DESKTOP_TEST === '1' ? testDevices[env.KESTRO_DESKTOP_TEST_DEVICE_CLASS ?? ''] : undefined;
  return stand ?? { memory: totalmem(), cores: availableParallelism() };
}

/** Fonts and the presentation reader are made ready in the background; a small machine waits until they are used. */
export const preparesInBackground = ({ memory, cores }: Hardware): boolean => memory > 4.5 * gib && cores > 2;
