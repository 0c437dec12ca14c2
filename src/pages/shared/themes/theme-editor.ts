// What the commands of themes ask an editor.

import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { ThemeFamily } from '#drawing/theme/theme-family.ts';
import type { ThemeFields } from '#drawing/theme/theme-fields.ts';
import type { OpeningView } from '#pages/shared/dialogs/forms/open-form.ts';
import type { DocumentView } from '#pages/shared/document-view.ts';

/** What an editor answers about the theme of its document. */
export interface ThemeEditor extends Pick<DocumentView, 'copy'>, OpeningView {
  readonly docId: string;
  readonly readOnly: boolean;
  readonly theme: {
    readonly colorSchemeName?: string;
    readonly heading: string;
    readonly body: string;
    readonly family?: ThemeFamily | undefined;
  };
  readonly colors: ColorsBySlot;
  /** Of the slide in front, whose theme is meant where a document has several. */
  readonly slide?: number;
  changeTheme(step: string, theme: ThemeFields): void | Promise<void>;
}
