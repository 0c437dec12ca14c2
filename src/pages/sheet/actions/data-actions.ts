// What the page may ask of lists: sorting, filters, series, rules and the like.
import {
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
} from './data.ts';

export const dataActions = {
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
