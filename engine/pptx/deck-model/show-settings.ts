// How a presentation is shown, as its file says.

export interface ShowSettings {
  /** Led by a speaker, read by one person in a window, or running by itself where nobody attends it. */
  readonly kind: 'speaker' | 'browse' | 'kiosk';
  readonly loops: boolean;
  readonly withoutAnimation: boolean;
  /** Slides wait for a click, whatever time they are given. */
  readonly isManual: boolean;
  /** All slides where nothing is named: slides from 0, the last one included, or a custom show by its id. */
  readonly slides?: { readonly from: number; readonly to: number } | { readonly customShow: number };
}

export const usualShow: ShowSettings = {
  kind: 'speaker',
  loops: false,
  withoutAnimation: false,
  isManual: false,
};
