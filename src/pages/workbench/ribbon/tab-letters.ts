// The letters that lead to ribbon tabs with Alt: fixed, so that the hand can learn them.

/** By the ids of tabs. Those of a selected object begin with J, as they come and go. */
const letters: Readonly<Record<string, string>> = {
  home: 'h',
  insert: 'n',
  draw: 'd',
  design: 'g',
  layout: 'p',
  page: 'p',
  references: 's',
  mailings: 'm',
  formulas: 'm',
  data: 'a',
  transitions: 'k',
  animations: 'a',
  show: 's',
  review: 'r',
  view: 'w',
  masters: 'm',
  format: 'jd',
  table: 'jl',
  tableDesign: 'jt',
  header: 'jh',
  chart: 'jc',
};

/** Nothing for a tab that isn't known: it gets a letter of its label that is free. */
export const tabLetters = (id: string): string => letters[id] ?? '';
