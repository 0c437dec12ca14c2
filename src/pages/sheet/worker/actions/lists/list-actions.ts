// What the page may ask of lists: sorting, filters, series, rules and the like.

import { action } from '#pages/sheet/worker/actions/action.ts';
import {
  carryCopied,
  insertCarried,
  insertCopied,
  pasteCarried,
  pasteLinked,
  pastePart,
  pasteTable,
} from '#pages/sheet/worker/actions/clipboard/clipboard.ts';
import {
  countLost,
  isCutRead,
  leaveCopied,
  moveCarried,
  movesBetweenBooks,
} from '#pages/sheet/worker/actions/clipboard/cut-between-books.ts';
import { linkToAsk } from '#pages/sheet/worker/actions/links.ts';
import { takeFormats } from '#pages/sheet/worker/actions/looks/format-painter.ts';
import {
  customFormats,
  deleteFormat,
  mergeLoses,
  sampleTexts,
} from '#pages/sheet/worker/actions/looks/formatting.ts';
import { searchedArea, selectSpecial, showFound } from '#pages/sheet/worker/actions/navigation/find.ts';
import { zoomOnSelection } from '#pages/sheet/worker/actions/navigation/zoom.ts';
import { chartSetupToAsk, pageSetupToAsk, setUpChartSheet } from '#pages/sheet/worker/actions/printing.ts';
import { moveSheetBefore } from '#pages/sheet/worker/actions/sheets.ts';
import { stopWork } from '#pages/sheet/worker/session/requests/long-work.ts';
import { advancedFilterDefaults, filterByCells } from './advanced-filter.ts';
import { filesBehind, filesToRefresh, hasOtherSources, importText, refreshTexts } from './imported-texts.ts';
import {
  dropSubtotals,
  flashFill,
  isListCharted,
  justify,
  previewSplit,
  removeDoubles,
  splitOverwrites,
  splitSelection,
  subtotal,
  textsToSplit,
  turnCheckboxes,
} from './list-tools.ts';
import {
  changeStoredRule,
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
  sort,
  sortableList,
  sortBy,
  sortExpanded,
  sortFilter,
  sortsPartOfList,
  toggleFilter,
} from './sort-and-filter.ts';

/**
 * Apart from two entries, each function goes in as it is, and its own name becomes the key, so
 * renaming one of them at its source also renames the entry that callers ask for. `stopWork` and
 * `pastePart` pass through `action`, which attaches options to them: `duringWork` for the stop,
 * since stopping has a point only while work is running, and `repeats` for the paste. An exported
 * function isn't an entry until it's listed here: `formatsToSplit`, `hasFilterButton` and
 * `filterButtonHere` are exported by the list modules but left out of this object.
 */
export const dataActions = {
  filesBehind,
  filesToRefresh,
  hasOtherSources,
  importText,
  refreshTexts,
  zoomOnSelection,
  advancedFilterDefaults,
  filterByCells,
  customFormats,
  deleteFormat,
  sampleTexts,
  mergeLoses,
  takeFormats,
  linkToAsk,
  moveSheetBefore,
  chartSetupToAsk,
  pageSetupToAsk,
  setUpChartSheet,
  turnCheckboxes,
  subtotal,
  isListCharted,
  dropSubtotals,
  flashFill,
  justify,
  previewSplit,
  removeDoubles,
  splitOverwrites,
  splitSelection,
  textsToSplit,
  stopWork: action({ duringWork: true }, stopWork),
  changeStoredRule,
  deleteRule,
  orderRules,
  putRule,
  rules,
  selectedText,
  stopAtRule,
  carryCopied,
  insertCarried,
  insertCopied,
  isCutRead,
  leaveCopied,
  moveCarried,
  movesBetweenBooks,
  countLost,
  pasteCarried,
  pasteLinked,
  pastePart: action({ repeats: true }, pastePart),
  pasteTable,
  searchedArea,
  selectSpecial,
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
