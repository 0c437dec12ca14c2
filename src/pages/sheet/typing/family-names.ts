// What the families of worksheet functions are called.
import { tr } from '#types/tr.ts';
import { type FunctionFamily, functionFamilies } from '#xlsx/functions/contract.ts';

/**
 * The Record type asks for a label for every family, so one that is added to the contract doesn't
 * compile here until it has its label.
 */
export const familyLabels: Readonly<Record<FunctionFamily, string>> = {
  math: tr('Math'),
  statistics: tr('Statistics'),
  lookup: tr('Lookup'),
  date: tr('Date & Time'),
  text: tr('Text'),
  logical: tr('Logical'),
  information: tr('Information'),
  financial: tr('Financial'),
  engineering: tr('Engineering'),
  database: tr('Database'),
  compatibility: tr('Compatibility'),
};

export const families = functionFamilies;
