// A scroll bar of the grid. Browsers lay out only so many pixels, so in a long sheet a pixel of the bar stands for more
// than one of the sheet.

const longest = 8_000_000;

export class ScrollBar {
  readonly element = document.createElement('div');
  readonly #sizer = document.createElement('div');
  readonly #isLevel: boolean;
  #ratio = 1;
  #last = 0;

  /** `scrolled` gets the place in CSS pixels. */
  constructor(isLevel: boolean, scrolled: (place: number) => void) {
    this.#isLevel = isLevel;
    this.element.className = isLevel ? 'grid-scroll level' : 'grid-scroll upright';
    this.element.tabIndex = -1;
    this.element.append(this.#sizer);
    this.element.addEventListener('scroll', () => {
      const place = this.#place();
      // What was set here comes back as an event, too.
      if (Math.abs(place - this.#last) < 1) return;
      this.#last = place;
      scrolled(place * this.#ratio);
    });
  }

  /** Places count from the right where the bar begins there. */
  #place(): number {
    return this.#isLevel ? Math.abs(this.element.scrollLeft) : this.element.scrollTop;
  }

  /** The sheet's length and the place that is shown, in CSS pixels; `fromRight` for a sheet that begins there. */
  show(length: number, place: number, fromRight = false): void {
    const { element } = this;
    element.style.direction = fromRight ? 'rtl' : 'ltr';
    const view = this.#isLevel ? element.clientWidth : element.clientHeight;
    const shown = Math.min(length, longest);
    this.#ratio = length <= longest ? 1 : (length - view) / (longest - view);
    this.#sizer.style[this.#isLevel ? 'width' : 'height'] = `${shown}px`;
    const at = Math.round(place / this.#ratio);
    if (Math.abs(at - this.#last) < 1) return;
    if (this.#isLevel) element.scrollLeft = fromRight ? -at : at;
    else element.scrollTop = at;
    this.#last = this.#place();
  }
}
