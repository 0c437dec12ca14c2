// A diagram in words, for whoever reads its document as text.
import type { DiagramFacts } from './diagram-facts.ts';

/** Its items as an outline, such as `diagram: Director / - Sales / - Research`. */
export const diagramText = ({ items = [] }: Partial<DiagramFacts>): string =>
  `diagram: ${items.map(({ level, text }) => `${'- '.repeat(level)}${text.replace(/\s+/g, ' ').trim()}`).join(' / ')}`;
