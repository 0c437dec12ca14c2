// Which section of the Settings page is shown.
import { Store } from '#pages/shared/store.ts';

export const shownSection = new Store('general');
