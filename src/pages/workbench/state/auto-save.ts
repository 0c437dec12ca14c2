// Saves documents that have a file some seconds after the last change, where the person wants that. What lies in
// another document, such as a worksheet, always goes back there so soon: that document is saved with it, and so are the
// copies against a crash.
import { setting, settings } from '#pages/shared/settings/settings.ts';
import { type DocumentBar, isUnsaved, type ReadyTab } from './tabs.ts';
import type { Workbench } from './workbench.ts';

/** After the last change, and before another try when one failed. */
const pauseMs = 3_000;
const retryMs = 30_000;

/** What stands over the document has to be settled first, by the person. */
const holds: ReadonlySet<DocumentBar> = new Set([
  'conflict',
  'deleted',
  'unreadable',
  'damaged',
  'save-waits',
]);

const waitsForPerson = (tab: ReadyTab): boolean => tab.bars.some(bar => holds.has(bar));

interface Followed {
  /** There may be something new to save. */
  readonly changed: () => void;
  readonly end: () => void;
}

export class AutoSave {
  readonly #workbench: Workbench;
  readonly #followed = new Map<string, Followed>();

  constructor(workbench: Workbench) {
    this.#workbench = workbench;
  }

  start(): void {
    settings.subscribe(() => this.#follow());
    this.#workbench.tabs.subscribe(() => this.#follow());
    this.#follow();
  }

  /** Follows exactly the documents that are open now. */
  #follow(): void {
    const isOn = setting('autoSave');
    const ready = this.#workbench.tabs
      .state()
      .tabs.filter(tab => tab.phase === 'ready' && (isOn || tab.document.heldBy !== undefined)) as ReadyTab[];
    const open = new Set(ready.map(({ document }) => document.docId));
    for (const [docId, { end }] of this.#followed) {
      if (open.has(docId)) continue;
      end();
      this.#followed.delete(docId);
    }
    for (const { document, view } of ready) {
      const { docId } = document;
      // A new password stands in the tab's record, not in its view.
      const followed = this.#followed.get(docId);
      if (followed) followed.changed();
      else
        this.#followed.set(
          docId,
          this.#savesLater(docId, changed => view.subscribe(changed)),
        );
    }
  }

  #savesLater(docId: string, subscribe: (changed: () => void) => () => void): Followed {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let seen: number | undefined;
    const save = async () => {
      const tab = this.#workbench.ready(docId);
      if (!tab || !isUnsaved(tab) || tab.document.readOnly) return;
      if (tab.filePath === null && !tab.document.heldBy) return;
      if (waitsForPerson(tab)) return wait(pauseMs);
      const isSaved = (await this.#workbench.save(docId, { automatic: true })) === 'saved';
      this.#workbench.setBehind(docId, !isSaved);
      if (!isSaved) wait(retryMs);
    };
    const wait = (ms: number) => {
      clearTimeout(timer);
      timer = setTimeout(save, ms);
    };
    const changed = () => {
      const tab = this.#workbench.ready(docId);
      if (!tab || !isUnsaved(tab)) {
        seen = undefined;
        return;
      }
      const generation = tab.view.state().editGeneration;
      if (generation === seen) return;
      seen = generation;
      wait(pauseMs);
    };
    const stop = subscribe(changed);
    changed();
    return {
      changed,
      end: () => {
        stop();
        clearTimeout(timer);
        this.#workbench.setBehind(docId, false);
      },
    };
  }
}
