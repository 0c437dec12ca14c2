// Marks shapes whose translated text is longer than there is room for, so that whoever opens the file later finds them.
import { attribute } from '#core/lossless/attributes.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { overflowUri } from '#pptx/reading/shapes/translation-overflow.ts';

const namespace = 'urn:kestro:presentation:translation';

export interface TranslationOverflow {
  readonly originalCharCount: number;
  readonly translatedCharCount: number;
}

/** The newest mark comes last, and is the only one; null takes it away. `identity` is a shape's `cNvPr`. */
export function markOverflow(identity: LosslessNode, counts: TranslationOverflow | null): void {
  const list = elements(identity, 'extLst')[0];
  const old = list && elements(list, 'ext').find(each => attribute(each, 'uri') === overflowUri);
  if (list && old) remove(list, old);
  if (counts) {
    const { originalCharCount, translatedCharCount } = counts;
    const mark = create('kestro:translationOverflow', {
      'xmlns:kestro': namespace,
      originalCharCount,
      translatedCharCount,
    });
    opened(ensure(opened(identity), 'a:extLst')).children.push(create('a:ext', { uri: overflowUri }, [mark]));
  } else if (list && elements(list).length === 0) remove(identity, list);
}
