// The button at the corner of cells that were just pasted or filled: what was done can be had in another way. Ctrl,
// pressed alone, opens it too.
import { command } from '#pages/shared/commands/command.ts';
import { openPopupMenu } from '#pages/shared/popups/popup-menu.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import type { OtherWays } from '#pages/sheet/worker/actions/clipboard/afterwards.ts';
import { tr } from '#types/tr.ts';

/**
 * Pairs what the menu shows with what the worker is sent; Kind lets the compiler check that both
 * fit together.
 */
type Ways<Kind extends keyof OtherWays> = readonly (readonly [label: string, way: OtherWays[Kind]])[];

/**
 * Shared by both kinds of filling; dates add their own ways behind these.
 */
const fillWays: Ways<'fill'> = [
  [tr('Copy Cells'), { way: 'copy' }],
  [tr('Fill Series'), { way: 'series' }],
  [tr('Fill Formatting Only'), { part: 'formats' }],
  [tr('Fill Without Formatting'), { part: 'contents' }],
];

/**
 * The position in a list serves as the id of the menu item and leads back to its way, so labels
 * can be reordered or added freely as long as each stays with its way.
 */
const ways: { readonly [Kind in keyof OtherWays]: Ways<Kind> } = {
  cells: [
    [tr('Paste'), { part: 'all' }],
    [tr('Keep Source Column Widths'), { part: 'all', widths: true }],
    [tr('Transpose'), { part: 'all', transpose: true }],
    [tr('No Borders'), { part: 'allButBorders' }],
    [tr('Formulas'), { part: 'formulas' }],
    [tr('Values'), { part: 'values' }],
    [tr('Values & Number Formatting'), { part: 'valuesAndNumberFormats' }],
    [tr('Formatting'), { part: 'formats' }],
    [tr('Paste Link'), { part: 'links' }],
  ],
  table: [
    [tr('Keep Source Formatting'), { plain: false }],
    [tr('Match Destination Formatting'), { plain: true }],
  ],
  fill: fillWays,
  dates: [
    ...fillWays,
    [tr('Fill Days'), { by: 'day' }],
    [tr('Fill Weekdays'), { by: 'weekday' }],
    [tr('Fill Months'), { by: 'month' }],
    [tr('Fill Years'), { by: 'year' }],
  ],
  growth: [[tr('Leave These Cells out of the Table'), { none: true }]],
  column: [[tr('Undo Calculated Column'), { none: true }]],
};

const names: Readonly<Record<keyof OtherWays, string>> = {
  cells: tr('Paste Options (Ctrl)'),
  table: tr('Paste Options (Ctrl)'),
  fill: tr('Auto Fill Options (Ctrl)'),
  dates: tr('Auto Fill Options (Ctrl)'),
  growth: tr('Table Options (Ctrl)'),
  column: tr('Table Options (Ctrl)'),
};

/**
 * The element has to be placed within .sheet-view before it is used: its parent gives the bounds,
 * and the menu opens in that view.
 */
export class OtherWaysButton {
  readonly element = document.createElement('button');
  readonly #view: SheetEditor;
  #isControlAlone = false;

  constructor(view: SheetEditor) {
    this.#view = view;
    this.element.type = 'button';
    this.element.className = 'other-ways';
    this.element.hidden = true;
    this.element.addEventListener('pointerdown', event => event.stopPropagation());
    this.element.addEventListener('click', () => this.#open());
    view.client.state.subscribe(() => this.#show());
  }

  /** Follows the keys on the cells. Ctrl held for a click or while the wheel turns isn't meant for it. */
  watch(view: HTMLElement, keys: HTMLElement): void {
    keys.addEventListener('keydown', ({ key }) => {
      // Any other key ends it, so letting go of Ctrl after Ctrl+C opens nothing.
      this.#isControlAlone = key === 'Control';
    });
    keys.addEventListener('keyup', ({ key }) => {
      if (key === 'Control' && this.#isControlAlone && !this.element.hidden) this.#open();
    });
    // Caught on the way down, so that it counts even where an element inside stops the event.
    for (const type of ['pointerdown', 'wheel']) {
      view.addEventListener(type, () => (this.#isControlAlone = false), { capture: true, passive: true });
    }
  }

  /**
   * Runs with each change of the state, so the button follows scrolling and goes once there is
   * nothing left to choose.
   */
  #show(): void {
    const { afterwards, headings } = this.#view.sheet ?? {};
    const scale = devicePixelRatio;
    // A corner that has been scrolled under the headings doesn't count as seen.
    const isSeen =
      afterwards !== undefined && afterwards.x >= headings!.width && afterwards.y >= headings!.height;
    // While something is typed, the button hides but is still placed, ready for when typing ends.
    this.element.hidden = !isSeen || this.#view.typing.active;
    if (!isSeen) return;
    const { kind, x, y } = afterwards;
    this.element.title = names[kind];
    this.element.dataset.kind = kind;
    // Of an area that is larger than the window, the corner of what is seen.
    const { clientWidth = 0, clientHeight = 0 } = this.element.parentElement ?? {};
    // The place comes in device pixels and is set in CSS pixels. With a scale of 2, an x of 300
    // gives 154; in a parent 150 wide, it is held at 114.
    const [left, top] = [
      Math.min(x / scale + 4, clientWidth - 36),
      Math.min(y / scale + 4, clientHeight - 24),
    ];
    this.element.style.translate = `${left}px ${top}px`;
  }

  #open(): void {
    const kind = this.#view.sheet?.afterwards?.kind;
    if (!kind) return;
    // Sends the kind for which the menu was opened, even if the state has changed by the time
    // something is chosen.
    const run = (at: number) => this.#view.do(this.#view.client.run('doOtherwise', kind, ways[kind][at][1]));
    const listed = ways[kind].map(([label], at) => command(String(at), label, () => run(at)));
    const { left, bottom } = this.element.getBoundingClientRect();
    openPopupMenu(
      this.element.closest<HTMLElement>('.sheet-view')!,
      { x: left, y: bottom + 2 },
      listed.map(({ id }) => id),
      new Map(listed.map(each => [each.id, each])),
      id => run(Number(id)),
    );
  }
}
