// Follows the free memory, and tells everybody when the budgets change with it.
import {
  type DeviceBudgets,
  type DeviceClass,
  deviceBudgets,
  memoryPressure,
} from '#shared/device-budgets.ts';

const sampleMs = 5000;

export class PressureWatch {
  readonly #deviceClass: DeviceClass;
  readonly #freeMb: () => number;
  readonly #changed: (budgets: DeviceBudgets) => void;
  #budgets: DeviceBudgets;
  #timer: NodeJS.Timeout | undefined;

  constructor(deviceClass: DeviceClass, freeMb: () => number, changed: (budgets: DeviceBudgets) => void) {
    this.#deviceClass = deviceClass;
    this.#freeMb = freeMb;
    this.#changed = changed;
    this.#budgets = deviceBudgets(deviceClass, memoryPressure(deviceClass, freeMb()));
  }

  /** The record in force. */
  get budgets(): DeviceBudgets {
    return this.#budgets;
  }

  /** Looks now, and answers the record that is in force from here on. */
  check(): DeviceBudgets {
    const pressure = memoryPressure(this.#deviceClass, this.#freeMb(), this.#budgets.pressure);
    if (pressure !== this.#budgets.pressure) {
      this.#budgets = deviceBudgets(this.#deviceClass, pressure);
      console.log('[device] memory pressure', pressure);
      this.#changed(this.#budgets);
    }
    return this.#budgets;
  }

  /** Doesn't keep the process alive. */
  start(): void {
    this.#timer ??= setInterval(() => this.check(), sampleMs).unref();
  }

  stop(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }
}
