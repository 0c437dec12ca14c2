// The application menu as a record: built by the main process, drawn by the page's menu bar.

export interface MenuItem {
  /** Where it names a command of the document in front, such as `edit.undo`, the page runs that command. */
  readonly id: string;
  readonly kind: 'normal' | 'check' | 'radio' | 'separator';
  /** In the interface language; "&" stands before the access key. */
  readonly label: string;
  /** As in `Command`: `Mod+Shift+S`. */
  readonly shortcut?: string;
  /** Absent counts as true. */
  readonly enabled?: boolean;
  readonly checked?: boolean;
  /** Absent counts as true. */
  readonly visible?: boolean;
  readonly submenu?: readonly MenuItem[];
}

/** A label's text and its access key in lower case; "&&" stands for "&" itself. */
export function menuLabel(label: string): { readonly text: string; readonly key?: string } {
  const marked = /(?<!&)(?:&&)*&([^&])/.exec(label);
  return { text: label.replace(/&(.)/g, '$1'), ...(marked && { key: marked[1].toLowerCase() }) };
}
