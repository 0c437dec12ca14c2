// The icons that commands and components name. The build fills this table with every icon that a source of the
// pages names in quotes (`tools/build-icons.ts`); nothing is added here by hand.
import type { FluentIcon } from '@fluentui/react-icons';

export interface DrawnIcon {
  readonly small: FluentIcon;
  readonly large: FluentIcon;
  readonly filled: FluentIcon;
}

export const icons: Readonly<Record<string, DrawnIcon | undefined>> = {};
