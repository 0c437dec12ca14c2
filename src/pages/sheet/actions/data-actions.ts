// What the page may ask of lists: sorting, filters, series, rules and the like.
import { stopWork } from '#pages/sheet/session/long-work.ts';
import { advancedFilterDefaults, filterByCells } from './advanced-filter.ts';
import { applyCellStyle, newCellStyle } from './cell-styles.ts';
import { carryCopied, insertCopied, leaveCopied, pasteCarried, pastePart, pasteTable } from './clipboard.ts';
import {
  clearFilter,
  columnLooks,
  filterAgain,
  filterByColor,
  filterColumn,
  filterMenu,
  series,
  sort,
  sortableList,
  sortBy,
  sortExpanded,
  sortFilter,
  sortsPartOfList,
  toggleFilter,
} from './data.ts';
import { searchedArea, selectSpecial, showFound } from './find.ts';
import { takeFormats } from './format-painter.ts';
import { customFormats, deleteFormat, formatSelection, mergeLoses, sampleTexts } from './formatting.ts';
import { linkToAsk, putLink, removeLinks } from './links.ts';
import {
  addCheckboxes,
  dropSubtotals,
  importRecords,
  justify,
  previewSplit,
  removeDoubles,
  splitOverwrites,
  splitSelection,
  subtotal,
  turnCheckboxes,
} from './list-tools.ts';
import {
  clearFormatRules,
  deleteRule,
  orderRules,
  putRule,
  rules,
  selectedText,
  stopAtRule,
} from './rules.ts';

import { moveSheetBefore } from './sheets.ts';
import { zoomOnSelection } from './zoom.ts';

/**
 * Gathers the functions of several action modules in one object, so that a caller can reach them
 * through a single value. It holds no state and adds no logic: a call goes straight to the
 * imported function. Those that act on a sheet, such as sort and pastePart, are handed the session
 * as their first argument and do their work on it. The keys are the imported names themselves, so
 * renaming a function in its module also changes what callers have to write here, and a new action
 * needs both an import and an entry.
 */
export const dataActions = {
  importRecords,
  zoomOnSelection,
  advancedFilterDefaults,
  filterByCells,
  customFormats,
  deleteFormat,
  formatSelection,
  sampleTexts,
  mergeLoses,
  applyCellStyle,
  newCellStyle,
  takeFormats,
  linkToAsk,
  putLink,
  removeLinks,
  moveSheetBefore,
  addCheckboxes,
  turnCheckboxes,
  subtotal,
  dropSubtotals,
  justify,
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
  columnLooks,
  filterAgain,
  filterByColor,
  filterColumn,
  filterMenu,
  sort,
  sortableList,
  sortBy,
  sortFilter,
  sortExpanded,
  sortsPartOfList,
  toggleFilter,
};
