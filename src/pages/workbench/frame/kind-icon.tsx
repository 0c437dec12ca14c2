// The mark of each kind of document: on tabs, in lists and on the Start screen.
import type { ReactNode } from 'react';
import type { DocumentKind } from '#shared/documents/documents.ts';

/**
 * Draws a document's kind as a small coloured square with a white line sketch on it. The table
 * holds a fill and a sketch for each kind, and the component sets both into one common frame. Its
 * Record type demands an entry per DocumentKind, so a new kind doesn't compile until it has a
 * mark.
 */
const marks: Readonly<Record<DocumentKind, { readonly color: string; readonly drawn: ReactNode }>> = {
  docx: { color: '#2f6cb8', drawn: <path d="M5 5.5h6M5 8h6M5 10.5h3.5" /> },
  xlsx: { color: '#1f8a5b', drawn: <path d="M4.5 6.2h7M4.5 9.2h7M7 4.5v7M9.8 4.5v7" /> },
  pptx: { color: '#c8562b', drawn: <path d="M4.7 5h6.6v4.4H4.7zM8 9.4v2.1M6.4 11.5h3.2" /> },
  text: { color: '#6b7686', drawn: <path d="M5 5.5h6M5 8h4M5 10.5h6" /> },
  image: { color: '#8a5bb5', drawn: <path d="m4.6 10.8 2.5-3 1.7 1.8 1.1-1.1 1.7 2.3zM10.2 6h.01" /> },
  media: { color: '#a8476f', drawn: <path d="M6.5 5.2v5.6L11 8z" /> },
  pdf: { color: '#b83a3a', drawn: <path d="M5 5.5h6v5H5zM5 8h6" /> },
  binary: { color: '#7c8592', drawn: <path d="M5 8h.01M8 8h.01M11 8h.01" /> },
};

/**
 * The sketches are in units of the 16 by 16 viewBox, so `size` scales them without touching their
 * coordinates.
 */
export function KindIcon({ kind, size = 16 }: { readonly kind: DocumentKind; readonly size?: number }) {
  const { color, drawn } = marks[kind];
  return (
    <svg className="kind-icon" width={size} height={size} viewBox="0 0 16 16" aria-hidden="true">
      <rect x="1" y="1" width="14" height="14" rx="3" fill={color} />
      <g fill="none" stroke="#fff" strokeWidth="1.2" strokeLinecap="round" strokeLinejoin="round">
        {drawn}
      </g>
    </svg>
  );
}
