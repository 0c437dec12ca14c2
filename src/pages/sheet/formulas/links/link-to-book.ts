// The link by which formulas read an open workbook.
import { type OuterBook, outerPrefix } from '#pages/sheet/typing/outer-reference.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { storedFormula, unlinkedBooks } from '#xlsx/entry/typed-formula.ts';
import { linkedReferences } from '#xlsx/formula/language/linked-references.ts';

/** Its number; nothing without one. */
export function linkTo(
  { book }: Pick<WorkbookStep, 'book'>,
  other: OuterBook,
  sheet: string,
): number | undefined {
  const typed = `${outerPrefix(other, sheet)}A1`;
  if (unlinkedBooks(typed, book, {}).length > 0) return undefined;
  const [reference] = linkedReferences(storedFormula(typed, book, {}));
  return reference && Number(reference.book);
}
