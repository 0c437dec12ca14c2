// What this machine offers the application.
import { availableParallelism, totalmem } from 'node:os';
import type { DeviceClass } from '#shared/device-budgets.ts';

export interface DeviceFacts {
  /** What this process may use: less than the machine has where a limit is set on it. */
  readonly totalMemoryMb: number;
  readonly memoryLimited: boolean;
  readonly cores: number;
  readonly softwareRendering: boolean;
}

export const megabyte = 1024 * 1024;

export function measureDevice(softwareRendering: boolean): DeviceFacts {
  const machine = totalmem();
  const limit = process.constrainedMemory();
  const memoryLimited = limit > 0 && limit < machine;
  return {
    totalMemoryMb: Math.round((memoryLimited ? limit : machine) / megabyte),
    memoryLimited,
    cores: availableParallelism(),
    softwareRendering,
  };
}

/** A machine reports a little less than the memory it was sold with. */
const small = 4.5 * 1024;
const medium = 9 * 1024;

export function deviceClassOf({ totalMemoryMb, cores, softwareRendering }: DeviceFacts): DeviceClass {
  const isSmall = totalMemoryMb <= small || cores <= 2;
  if (isSmall) return softwareRendering ? 'nogpu' : 'legacy2017';
  return totalMemoryMb <= medium || cores <= 4 ? 'office2020' : 'workstation';
}
