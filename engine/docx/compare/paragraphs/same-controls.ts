// A line of a form is still that line, however few words it has in common with what it said before it was filled in.
import { attribute } from '#core/lossless/attributes.ts';
import { first, walkShared } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { endsSection } from '#docx/edit/sections/section-properties.ts';
import type { AlignmentStep } from './align-paragraphs.ts';

type Came = Extract<AlignmentStep, { kind: 'insert' }>;
type Went = Extract<AlignmentStep, { kind: 'delete' }>;

/** Pairs paragraphs that came with those that went in their place, where both hold the same content control. */
export function pairedByControls(
  steps: readonly AlignmentStep[],
  a: readonly LosslessNode[],
  b: readonly LosslessNode[],
): readonly AlignmentStep[] {
  const paired: AlignmentStep[] = [];
  let [came, went]: [Came[], Went[]] = [[], []];
  const closeGap = () => {
    for (const step of came) {
      const at = went.findIndex(each => isSameLine(a[each.a]!, b[step.b]!));
      const [old, ...passed] = at < 0 ? [] : went.splice(0, at + 1).reverse();
      paired.push(...passed.reverse(), old ? { kind: 'pair', a: old.a, b: step.b } : step);
    }
    paired.push(...went);
    [came, went] = [[], []];
  };
  for (const step of steps) {
    if (step.kind === 'insert') came.push(step);
    else if (step.kind === 'delete') went.push(step);
    else {
      closeGap();
      paired.push(step);
    }
  }
  closeGap();
  return paired;
}

function isSameLine(a: LosslessNode, b: LosslessNode): boolean {
  if (!hasLocalName(a, 'p') || !hasLocalName(b, 'p') || endsSection(a) !== endsSection(b)) return false;
  return shareControl(a, b);
}

export const shareControl = (a: LosslessNode, b: LosslessNode): boolean =>
  !controlIds(a).isDisjointFrom(controlIds(b));

const controlIds = (paragraph: LosslessNode): ReadonlySet<string> =>
  new Set(
    walkShared(paragraph, 'sdt').flatMap(each => attribute(first(first(each, 'sdtPr'), 'id'), 'val') ?? []),
  );
