// The Word documents that are open in this window: what a comparison offers first.
import type { WordView } from '#pages/word/view/word-view.ts';

export const openDocuments = new Set<Pick<WordView, 'docId' | 'fileName' | 'copy'>>();
