// What the device allows: one record from which pages, threads and the main process size their caches,
// read-ahead and workers.

const deviceClasses = ['workstation', 'office2020', 'legacy2017', 'nogpu'] as const;
const pressures = ['normal', 'moderate', 'critical'] as const;

export type DeviceClass = (typeof deviceClasses)[number];
export type MemoryPressure = (typeof pressures)[number];

export interface DeviceBudgets {
  readonly deviceClass: DeviceClass;
  readonly pressure: MemoryPressure;
  /** Idle warm-ups run. */
  readonly prewarm: boolean;
  readonly maxWorkers: number;
  /** Decoded pictures kept. */
  readonly bitmapCacheMb: number;
  /** Cells that a large sheet keeps at a time. */
  readonly residentCellsMb: number;
}

export const WORKSTATION_BUDGETS: DeviceBudgets = {
  deviceClass: 'workstation',
  pressure: 'normal',
  prewarm: true,
  maxWorkers: 8,
  bitmapCacheMb: 512,
  residentCellsMb: 1024,
};

export const CLASS_BUDGETS: Readonly<Record<DeviceClass, DeviceBudgets>> = {
  workstation: WORKSTATION_BUDGETS,
  office2020: {
    ...WORKSTATION_BUDGETS,
    deviceClass: 'office2020',
    maxWorkers: 3,
    bitmapCacheMb: 256,
    residentCellsMb: 256,
  },
  legacy2017: {
    ...WORKSTATION_BUDGETS,
    deviceClass: 'legacy2017',
    prewarm: false,
    maxWorkers: 1,
    bitmapCacheMb: 128,
    residentCellsMb: 96,
  },
  nogpu: {
    ...WORKSTATION_BUDGETS,
    deviceClass: 'nogpu',
    prewarm: false,
    maxWorkers: 2,
    bitmapCacheMb: 128,
    residentCellsMb: 128,
  },
};

/** Free memory in MB below which each level begins. */
export const PRESSURE_FREE_MB: Readonly<Record<DeviceClass, { moderate: number; critical: number }>> = {
  workstation: { moderate: 2048, critical: 768 },
  office2020: { moderate: 1024, critical: 448 },
  legacy2017: { moderate: 640, critical: 288 },
  nogpu: { moderate: 640, critical: 288 },
};

/** A level is left only this far above the threshold that entered it, or budgets would flutter around it. */
const leaveAbove = 1.25;

const isDeviceClass = (value: unknown): value is DeviceClass => deviceClasses.includes(value as DeviceClass);

/** The budgets of a device class under memory pressure; an unknown class has those of a workstation. */
export function deviceBudgets(deviceClass: string, pressure: MemoryPressure = 'normal'): DeviceBudgets {
  const base = isDeviceClass(deviceClass) ? CLASS_BUDGETS[deviceClass] : WORKSTATION_BUDGETS;
  const half = (value: number) => Math.floor(value / 2);
  if (pressure === 'moderate')
    return {
      ...base,
      pressure,
      bitmapCacheMb: half(base.bitmapCacheMb),
      residentCellsMb: half(base.residentCellsMb),
    };
  if (pressure === 'critical')
    return {
      ...base,
      pressure,
      prewarm: false,
      maxWorkers: 1,
      bitmapCacheMb: 32,
      residentCellsMb: Math.max(32, Math.floor(base.residentCellsMb / 4)),
    };
  return { ...base };
}

/** The level for this much free memory; a reading that is no number keeps the previous one. */
export function memoryPressure(
  deviceClass: string,
  freeMb: number,
  previous: MemoryPressure = 'normal',
): MemoryPressure {
  if (!(freeMb >= 0)) return previous;
  const free = PRESSURE_FREE_MB[isDeviceClass(deviceClass) ? deviceClass : 'workstation'];
  if (freeMb < free.critical * (previous === 'critical' ? leaveAbove : 1)) return 'critical';
  if (freeMb < free.moderate * (previous === 'normal' ? 1 : leaveAbove)) return 'moderate';
  return 'normal';
}

/** A budgets record from whatever arrived: each missing or wrong field is a workstation's. */
export function sanitizeBudgets(value: unknown): DeviceBudgets {
  const given = (typeof value === 'object' && value !== null ? value : {}) as Record<string, unknown>;
  const count = (field: keyof DeviceBudgets, least = 0) => {
    const number = given[field];
    const usable = typeof number === 'number' && Number.isFinite(number) && number >= 0;
    return Math.max(least, Math.floor(usable ? number : (WORKSTATION_BUDGETS[field] as number)));
  };
  const { deviceClass, pressure, prewarm } = given;
  return {
    deviceClass: isDeviceClass(deviceClass) ? deviceClass : WORKSTATION_BUDGETS.deviceClass,
    pressure: pressures.includes(pressure as MemoryPressure)
      ? (pressure as MemoryPressure)
      : WORKSTATION_BUDGETS.pressure,
    prewarm: typeof prewarm === 'boolean' ? prewarm : WORKSTATION_BUDGETS.prewarm,
    maxWorkers: count('maxWorkers', 1),
    bitmapCacheMb: count('bitmapCacheMb'),
    residentCellsMb: count('residentCellsMb', 1),
  };
}
