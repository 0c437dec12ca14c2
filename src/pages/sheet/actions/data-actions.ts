// What the page may ask of lists: sorting, filters, series, rules and the like.
import { stopWork } from '#pages/sheet/session/long-work.ts';
import { advancedFilterDefaults, filterByCells } from './advanced-filter.ts';
import { carryCopied, insertCopied, leaveCopied, pasteCarried, pastePart, pasteTable } from './clipboard.ts';
import {
  clearFilter,
  filterAgain,
  filterByColor,
  filterColumn,
  filterMenu,
  series,
  sort,
  sortableList,
  sortBy,
  sortFilter,
  toggleFilter,
} from './data.ts';
import { searchedArea, selectSpecial, showFound } from './find.ts';
import { customFormats, deleteFormat, formatSelection, sampleTexts } from './formatting.ts';
import { previewSplit, removeDoubles, splitOverwrites, splitSelection } from './list-tools.ts';
import {
  clearFormatRules,
  deleteRule,
  orderRules,
  putRule,
  rules,
  selectedText,
  stopAtRule,
} from './rules.ts';

export const dataActions = {
  advancedFilterDefaults,
  filterByCells,
  customFormats,
  deleteFormat,
  formatSelection,
  sampleTexts,
  previewSplit,
  removeDoubles,
  splitOverwrites,
  splitSelection,
  stopWork,
  clearFormatRules,
  deleteRule,
  orderRules,
  putRule,
  rules,
  selectedText,
  stopAtRule,
  carryCopied,
  insertCopied,
  leaveCopied,
  pasteCarried,
  pastePart,
  pasteTable,
  searchedArea,
  selectSpecial,
  series,
  showFound,
  clearFilter,
  filterAgain,
  filterByColor,
  filterColumn,
  filterMenu,
  sort,
  sortableList,
  sortBy,
  sortFilter,
  toggleFilter,
};
