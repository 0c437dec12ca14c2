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
      const place = isLevel ? this.element.scrollLeft : this.element.scrollTop;
      // What was set here comes back as an event, too.
      if (Math.abs(place - this.#last) < 1) return;
      this.#last = place;
      scrolled(place * this.#ratio);
    });
  }

  /** The sheet's length and the place that is shown, in CSS pixels. */
  show(length: number, place: number): void {
    const { element } = this;
    const view = this.#isLevel ? element.clientWidth : element.clientHeight;
    const shown = Math.min(length, longest);
    this.#ratio = length <= longest ? 1 : (length - view) / (longest - view);
    this.#sizer.style[this.#isLevel ? 'width' : 'height'] = `${shown}px`;
    const at = Math.round(place / this.#ratio);
    if (Math.abs(at - this.#last) < 1) return;
    if (this.#isLevel) element.scrollLeft = at;
    else element.scrollTop = at;
    this.#last = this.#isLevel ? element.scrollLeft : element.scrollTop;
  }
}
