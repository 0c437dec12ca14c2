// The theme of new documents.
import { usualTheme } from '#drawing/theme/usual-theme.ts';
import type { NewPart } from './package-parts.ts';

export const themePart: NewPart = { type: 'theme', xml: usualTheme };
