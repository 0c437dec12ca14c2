/** Stands first in a list that may have nothing chosen: its first entry would look chosen, and a click on it do nothing. */
export const NothingChosen = () => <option value="" hidden />;
