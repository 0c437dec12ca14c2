// Where a click on a shape or on text leads.

export type SlideLink = (
  | { readonly kind: 'url'; readonly url: string }
  | { readonly kind: 'slide' /** From 0. */; readonly slideIndex: number }
  | {
      /**
       * Which slide it leads to depends on where the show stands at the click, so no index is
       * stored.
       */
      readonly kind: 'jump';
      readonly jump:
        | 'nextslide'
        | 'previousslide'
        | 'firstslide'
        | 'lastslide'
        | 'lastslideviewed'
        | 'endshow';
    }
  | { readonly kind: 'program'; readonly path: string }
  | { readonly kind: 'macro'; readonly name: string }
  | { readonly kind: 'customShow'; readonly showId: number }
) & {
  /**
   * Stands outside the union, so a link of each kind can carry one.
   */
  readonly tooltip?: string;
};
