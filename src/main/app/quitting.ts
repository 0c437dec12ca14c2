// How the application ends: by Quit, with the last window, or by a signal.
import type { Shell } from '#shell/shell.ts';
import type { SettingsFile } from './settings.ts';

export class Quitting {
  readonly #shell: Shell;
  readonly #settings: SettingsFile;
  /** Settles every open document with its question; false when the person wants to stay. */
  settle: () => Promise<boolean> = async () => true;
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

  /** On macOS the application stays without windows, elsewhere only when the person wants it to. */
  async lastWindowClosed(): Promise<void> {
    const stays = process.platform === 'darwin' || this.#settings.current.keepRunningInBackground;
    if (this.#confirmed || !stays) await this.#shell.application.quit();
  }
}
