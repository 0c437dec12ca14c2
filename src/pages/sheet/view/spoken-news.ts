// What those hear of a workbook who don't see it change beside the active cell: another sheet, and how many rows a
// filter left.
import type { StatusItem } from '#pages/shared/document-view.ts';
import { say } from '#pages/shared/surface/say.ts';
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';

export class SpokenNews {
  #front: number | undefined;
  #filtered: string | undefined;

  show({ front, tabs }: Pick<SheetState, 'front' | 'tabs'>, status: readonly StatusItem[]): void {
    const filtered = status.find(({ id }) => id === 'filter')?.text;
    const isOther = front !== this.#front;
    const isNew = this.#front !== undefined && (isOther || filtered !== this.#filtered);
    const name = isOther ? tabs.find(({ id }) => id === front)?.name : undefined;
    this.#front = front;
    this.#filtered = filtered;
    const news = [name, filtered].filter(Boolean).join(', ');
    if (isNew && news) say(news);
  }
}
