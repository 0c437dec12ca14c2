// The letters that lead to ribbon tabs with Alt: fixed, so that the hand can learn them. Each language has its own, since
// they mustn't be those of its menus.
import { tr } from '#types/tr.ts';

/** By the ids of tabs. Those of a selected object begin with J, as they come and go. */
const letters: Readonly<Record<string, string>> = {
  home: tr('h ¦letter of Home'),
  insert: tr('n ¦letter of Insert'),
  draw: tr('d ¦letter of Draw'),
  design: tr('g ¦letter of Design'),
  layout: tr('p ¦letter of Layout'),
  page: tr('p ¦letter of Page Layout'),
  references: tr('s ¦letter of References'),
  mailings: tr('m ¦letter of Mailings'),
  formulas: tr('m ¦letter of Formulas'),
  data: tr('a ¦letter of Data'),
  transitions: tr('k ¦letter of Transitions'),
  animations: tr('a ¦letter of Animations'),
  show: tr('s ¦letter of Slide Show'),
  review: tr('r ¦letter of Review'),
  view: tr('w ¦letter of View'),
  masters: tr('m ¦letter of Slide Master'),
  format: 'jd',
  table: 'jl',
  tableDesign: 'jt',
  header: 'jh',
  chart: 'jc',
};

/** Nothing for a tab that isn't known: it gets a letter of its label that is free. */
export const tabLetters = (id: string): string => letters[id] ?? '';
