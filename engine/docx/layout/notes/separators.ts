// The line between the text and its notes.
import type { PlacedItem } from '#docx/layout/page.ts';
import type { StoryLayout } from '#docx/layout/stories/story-layout.ts';
import type { StoryStack } from '#docx/layout/stories/story-pieces.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { NoteKind, SeparatorStory } from '#docx/model/notes.ts';

export interface Separator {
  readonly items: readonly PlacedItem[];
  readonly height: number;
}

/** The length of the line above notes that begin on the page; notes that go on have one across the page. */
export const SHORT_RULE = 144;
/** Without a story of its own, the line stands in the middle of this height. */
const BARE_HEIGHT = 12;

export function separatorOf(
  doc: WordDocumentModel,
  kind: NoteKind,
  isContinued: boolean,
  width: number,
  stories: StoryLayout,
): Separator {
  const all = doc.noteSeparators?.[kind];
  const story = isContinued ? all?.continuationSeparator : all?.separator;
  if (!story)
    return {
      items: [rule(0, BARE_HEIGHT / 2, isContinued ? width : SHORT_RULE, width)],
      height: BARE_HEIGHT,
    };
  const stack = stories.stack(story.blocks ?? story.paragraphs, width);
  if (!story.rule) return stack;
  const { x, y } = rulePlace(story, stack.items);
  return {
    items: [...stack.items, rule(x, y, isContinued ? width - x : SHORT_RULE, width)],
    height: stack.height,
  };
}

/** What the document says below notes that go on overleaf; an empty story says nothing. */
export function continuationNotice(
  { noteSeparators }: WordDocumentModel,
  kind: NoteKind,
  width: number,
  stories: StoryLayout,
): StoryStack | undefined {
  const story = noteSeparators?.[kind]?.continuationNotice;
  const hasText = story?.paragraphs.some(({ runs }) => runs.some(run => run.text !== ''));
  return story && hasText ? stories.stack(story.blocks ?? story.paragraphs, width) : undefined;
}

/** In the middle of its paragraph's line, behind the text before it. */
function rulePlace(
  { rule, paragraphs }: SeparatorStory,
  items: readonly PlacedItem[],
): { x: number; y: number } {
  const holder = paragraphs[rule!.paragraph];
  const line = items.find(item => item.kind === 'line' && item.paragraph === holder);
  if (line?.kind !== 'line') return { x: 0, y: BARE_HEIGHT / 2 };
  return { x: line.line.x + line.line.width, y: line.y + line.line.height / 2 };
}

function rule(x: number, y: number, length: number, width: number): PlacedItem {
  const x2 = Math.max(0, Math.min(length, width - x));
  return {
    kind: 'paint',
    x,
    y,
    primitives: [{ kind: 'line', x1: 0, y1: 0, x2, y2: 0, color: '#000000', width: 0.5 }],
  };
}
