// An icon by its name, such as `TextBold`; the build brings along each one that a source names.
import { icons } from './icon-table.ts';

export function Icon({
  name,
  size = 'small',
}: {
  readonly name: string | undefined;
  readonly size?: 'small' | 'large' | 'filled';
}) {
  const Drawn = name && icons[name]?.[size];
  return Drawn ? <Drawn aria-hidden /> : null;
}
