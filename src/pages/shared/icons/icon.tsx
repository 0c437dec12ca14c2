// An icon by its name, such as `TextBold`; the build brings along each one that a source names.
import { icons } from './icon-table.ts';

export function Icon({
  name,
  size = 'small',
}: {
  readonly name: string | undefined;
  readonly size?: 'small' | 'large';
}) {
  const drawings = name && icons[name];
  if (!drawings) return null;
  const [width, ...paths] = drawings[size === 'large' ? 1 : 0];
  return (
    <svg className="icon" width={width} height={width} viewBox={`0 0 ${width} ${width}`} aria-hidden="true">
      {paths.map(path => (
        <path key={path} d={path} />
      ))}
    </svg>
  );
}
