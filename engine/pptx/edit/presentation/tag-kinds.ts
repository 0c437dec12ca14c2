// The operation on names and values that programs keep with a presentation, a slide or a shape.
import { isRecord, must, oneOf, optional, stringOrNull } from '#core/checks/value-checks.ts';
import { kind } from '#pptx/edit/batch/operation-kind.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { readTags, writeTags } from '#pptx/tags/tags.ts';
import { tr } from '#types/tr.ts';

/**
 * Merges changes of tags into those that their owner already has. The check lets through texts and
 * nulls under names that aren't empty; `run` then finds the owner, reads its tags, applies each
 * change to them and writes the whole set back.
 */
const changes = must(
  value =>
    isRecord(value) &&
    Object.entries(value).every(([name, text]) => name !== '' && (text === null || typeof text === 'string')),
  'must map names to texts, or to null to take them away',
);

export const tagKinds = {
  'tags.change': kind<{
    readonly tags: Readonly<Record<string, string | null>>;
    readonly shapeId?: string | null;
    readonly of?: 'slide' | 'presentation';
  }>({
    fields: { tags: changes, shapeId: stringOrNull, of: optional(oneOf('slide', 'presentation')) },
    step: () => tr('Change Tags'),
    run(scope, operation) {
      const { tags, shapeId, of = 'slide' } = operation;
      const slide = scope.partOf(operation);
      // Parts go by names without a leading slash here, so the slide's path loses its first
      // character. With no `shapeId`, or null, the tags belong to the part itself.
      const owner = {
        part: of === 'presentation' ? 'ppt/presentation.xml' : slide.slice(1),
        ...(shapeId && { shapeId: scope.shapeId(slide, shapeId) }),
      };
      changeDeckParts(scope.parts, parts => {
        // A copy to work on; names that the operation doesn't mention keep their texts.
        const next = new Map(readTags(parts, owner));
        for (const [name, text] of Object.entries(tags)) {
          if (text === null) next.delete(name);
          else next.set(name, text);
        }
        writeTags(parts, owner, next);
      });
    },
    help: 'Changes names and values that programs keep with a slide, a shape (`shapeId`) or the whole presentation (`of`); null takes one away.',
    example: { shapeId: '2', tags: { SOURCE: 'Budget.xlsx' } },
  }),
};
