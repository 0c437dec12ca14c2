// The Word documents that are open in this window: what a comparison offers first.
import type { WordRooms } from '#pages/word/word-rooms.ts';

export const openDocuments = new Set<Pick<WordRooms, 'docId' | 'fileName' | 'filePath' | 'copy'>>();
