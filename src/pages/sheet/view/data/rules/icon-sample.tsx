// An icon of conditional formats, as cells show it.
import { conditionalIconParts } from '#xlsx/grid/decorations/icon-parts.ts';

export function IconSample({ set, place }: { readonly set: string; readonly place: number }) {
  return (
    <svg viewBox="-1 -1 13 13" width="16" height="16" aria-hidden="true">
      {conditionalIconParts({ set, place }).map(({ d, fill }) => (
        <path key={`${d} ${fill}`} d={d} fill={fill} />
      ))}
    </svg>
  );
}
