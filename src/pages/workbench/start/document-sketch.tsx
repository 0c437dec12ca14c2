// A small drawing of an empty document of each kind.
import type { ReactNode } from 'react';

type Sketched = 'docx' | 'xlsx' | 'pptx' | 'text';

/**
 * Bars that begin at 34 across and lie 8 apart: four widths from 40 down stand at 40, 48, 56 and
 * 64. Each height occurs once, so it serves as the key.
 */
const lines = (widths: readonly number[], top: number) =>
  widths
    .map((width, line) => ({ width, y: top + line * 8 }))
    .map(({ width, y }) => <rect key={y} x="34" y={y} width={width} height="3" rx="1.5" />);

/**
 * Made once and used by all sketches. The parts name no color of their own: they take the one that
 * the `svg` around them sets.
 */
const drawings: Readonly<Record<Sketched, { readonly color: string; readonly drawn: ReactNode }>> = {
  docx: {
    color: '#2f6cb8',
    drawn: (
      <>
        <rect x="34" y="24" width="34" height="6" rx="2" opacity="1" />
        <g opacity="0.28">{lines([52, 48, 52, 30], 40)}</g>
      </>
    ),
  },
  xlsx: {
    color: '#1f8a5b',
    drawn: (
      <>
        <rect x="22" y="20" width="76" height="10" />
        <path
          d="M22 42h76M22 54h76M22 66h76M41 20v58M60 20v58M79 20v58"
          stroke="currentColor"
          opacity="0.3"
        />
        <rect x="41" y="42" width="19" height="12" fill="none" stroke="currentColor" strokeWidth="2" />
      </>
    ),
  },
  pptx: {
    color: '#c8562b',
    drawn: (
      <>
        <rect x="34" y="38" width="52" height="8" rx="2" />
        <rect x="44" y="52" width="32" height="4" rx="2" opacity="0.35" />
      </>
    ),
  },
  text: { color: '#6b7686', drawn: <g opacity="0.6">{lines([40, 22, 46, 34, 18], 26)}</g> },
};

export function DocumentSketch({ kind }: { readonly kind: Sketched }) {
  const { color, drawn } = drawings[kind];
  // Workbooks and decks get a sheet that is wider than high, the others an upright one that runs
  // to the lower edge, 10 + 86 = 96. Drawings must keep within theirs: the grid's lines end at 78,
  // just where the wide sheet does.
  const wide = kind === 'xlsx' || kind === 'pptx';
  return (
    <svg viewBox="0 0 120 96" aria-hidden="true" style={{ color }} fill="currentColor">
      {wide ? (
        <rect className="sketch-sheet" x="14" y="18" width="92" height="60" rx="3" />
      ) : (
        <rect className="sketch-sheet" x="24" y="10" width="72" height="86" rx="3" />
      )}
      {drawn}
    </svg>
  );
}
