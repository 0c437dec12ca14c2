/*
 * Checks how budgets follow free memory and survive damaged input. The functions keep no state, so
 * the first test itself hands each level on to the next reading.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  CLASS_BUDGETS,
  type DeviceClass,
  deviceBudgets,
  type MemoryPressure,
  memoryPressure,
  PRESSURE_FREE_MB,
  sanitizeBudgets,
  WORKSTATION_BUDGETS,
} from './device-budgets.ts';

test('a pressure level is left only well above where it began', () => {
  const { moderate, critical } = PRESSURE_FREE_MB.office2020;
  // Order matters, as each row starts from the level before it. With thresholds of 1024 and 448
  // MB, moderate holds at 1228.8 and ends at 1280, and critical ends at 560; NaN changes nothing.
  const steps: readonly (readonly [number, MemoryPressure])[] = [
    [moderate, 'normal'],
    [moderate - 1, 'moderate'],
    [moderate * 1.2, 'moderate'],
    [Number.NaN, 'moderate'],
    [moderate * 1.25, 'normal'],
    [critical - 1, 'critical'],
    [critical * 1.2, 'critical'],
    [critical * 1.25, 'moderate'],
    [moderate * 1.25, 'normal'],
  ];
  let level: MemoryPressure = 'normal';
  for (const [free, expected] of steps) {
    level = memoryPressure('office2020', free, level);
    assert.equal(level, expected, `${free} MB free`);
  }
});

test('budgets shrink with pressure, and never to nothing that the open document needs', () => {
  for (const deviceClass of Object.keys(CLASS_BUDGETS) as DeviceClass[]) {
    const [normal, moderate, critical] = (['normal', 'moderate', 'critical'] as const).map(level =>
      deviceBudgets(deviceClass, level),
    );
    assert.ok(
      moderate.bitmapCacheMb < normal.bitmapCacheMb && critical.bitmapCacheMb <= moderate.bitmapCacheMb,
    );
    // A quarter of legacy2017's 96 MB would be 24, so there the floor of 32 decides.
    assert.ok(critical.residentCellsMb >= 32 && critical.maxWorkers === 1);
    assert.ok(moderate.maxWorkers === normal.maxWorkers);
  }
  assert.deepEqual(deviceBudgets('toaster'), WORKSTATION_BUDGETS);
});

test('budgets that arrive damaged are mended field by field', () => {
  const arrived = {
    deviceClass: 'nogpu',
    pressure: 'high',
    maxWorkers: 0,
    bitmapCacheMb: 12.7,
    residentCellsMb: -1,
  };
  // Zero workers is raised to 1, but -1 falls back to the workstation's 1024. The missing
  // `prewarm` becomes true, though nogpu's own is false.
  assert.deepEqual(sanitizeBudgets(arrived), {
    ...WORKSTATION_BUDGETS,
    deviceClass: 'nogpu',
    maxWorkers: 1,
    bitmapCacheMb: 12,
  });
  assert.deepEqual(sanitizeBudgets(null), WORKSTATION_BUDGETS);
});
