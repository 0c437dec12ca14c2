// How the application ends: by Quit, with the last window, or by a signal.

import type { SettingsFile } from '#main/files/stores/settings-file.ts';
import type { Shell } from '#shell/shell.ts';

export class Quitting {
  readonly #shell: Shell;
  readonly #settings: SettingsFile;
  /** Settles every open document with its question; false when the person wants to stay. */
  settle: () => Promise<boolean> = async () => true;
  /** Whether work goes on that needs no window. */
  worksUnseen: () => boolean = () => false;
  /** Has the pages hand over their unsaved work: the system may not wait for answers to questions. */
  keepUnsaved: () => void = () => {};
  #confirmed = false;

  constructor(shell: Shell, settings: SettingsFile) {
    this.#shell = shell;
    this.#settings = settings;
    shell.application.holdQuit(() => this.#confirm());
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const)
      process.on(signal, () => {
        this.keepUnsaved();
        void shell.application.quit();
      });
  }

  /** From then on closing windows asks nothing, and the next launch opens the windows that stood. */
  get isConfirmed(): boolean {
    return this.#confirmed;
  }

  async #confirm(): Promise<boolean> {
    this.#confirmed ||= await this.settle();
    return this.#confirmed;
  }

  /** On macOS the application stays without windows, elsewhere only for work that goes on, if the person lets it. */
  async lastWindowClosed(): Promise<void> {
    const mayStay = this.#settings.current.keepRunningInBackground && this.worksUnseen();
    const stays = process.platform === 'darwin' || mayStay;
    if (this.#confirmed || !stays) await this.#shell.application.quit();
  }
}
