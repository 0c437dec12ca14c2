// A number format is typed as people read it: "$" is the money of their region, and other programs expect some signs
// escaped.
import { regionalMoney } from '#formats/locale/regional-money.ts';
import { canonicalNumberFormat, type StoredFormat } from '#formats/number-format/stored-code.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';

export const storedNumberFormat = ({ options }: WorkbookEditor, typed: string): StoredFormat =>
  canonicalNumberFormat(typed, regionalMoney(options.locale ?? 'en-US'));

/** The same look with the code as it is stored. */
export function withStoredCode<Look extends { readonly numberFormat?: string | null }>(
  editor: WorkbookEditor,
  look: Look,
): Look {
  if (!look.numberFormat) return look;
  return { ...look, numberFormat: storedNumberFormat(editor, look.numberFormat).code };
}
