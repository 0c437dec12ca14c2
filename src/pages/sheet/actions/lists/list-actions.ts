// What the page may ask of lists: sorting, filters, series, rules and the like.

import {
  carryCopied,
  insertCopied,
  leaveCopied,
  pasteCarried,
  pastePart,
  pasteTable,
} from '#pages/sheet/actions/clipboard.ts';
import { searchedArea, selectSpecial, showFound } from '#pages/sheet/actions/find.ts';
import { linkToAsk, putLink, removeLinks } from '#pages/sheet/actions/links.ts';
import { applyCellStyle, newCellStyle } from '#pages/sheet/actions/looks/cell-styles.ts';
import { takeFormats } from '#pages/sheet/actions/looks/format-painter.ts';
import {
  customFormats,
  deleteFormat,
  formatSelection,
  mergeLoses,
  sampleTexts,
} from '#pages/sheet/actions/looks/formatting.ts';
import { moveSheetBefore } from '#pages/sheet/actions/sheets.ts';
import { zoomOnSelection } from '#pages/sheet/actions/zoom.ts';
import { stopWork } from '#pages/sheet/session/long-work.ts';
import { advancedFilterDefaults, filterByCells } from './advanced-filter.ts';
import { filesToRefresh, hasOtherSources, importText, refreshTexts } from './imported-texts.ts';
import {
  addCheckboxes,
  dropSubtotals,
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
} from './sort-and-filter.ts';

/**
 * Gathers list, format, link, clipboard and text import actions under one name, without state or
 * logic of its own. The dataActions of data-actions.ts has the same name but not the same members:
 * it offers importRecords, while this one offers importText and the refreshing of files, so the
 * import path decides which set a caller gets. Refreshing takes two calls: filesToRefresh names
 * the files, with the part, path and asks of each, and refreshTexts then takes their fresh
 * contents. Both importText and refreshTexts run as long changes and answer with a Done, and
 * stopWork comes from the module that runs such changes.
 */
export const dataActions = {
  filesToRefresh,
  hasOtherSources,
  importText,
  refreshTexts,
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
