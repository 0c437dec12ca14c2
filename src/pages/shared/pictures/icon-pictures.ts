// Icons that a person can put into any document: drawings that stay sharp in every size.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import { icons } from '#pages/shared/icons/icon-table.ts';
import { tr } from '#types/tr.ts';

const offered = [
  'AccessibilityFilled',
  'AirplaneFilled',
  'AlertFilled',
  'ArchiveFilled',
  'BeachFilled',
  'BeakerFilled',
  'BookmarkFilled',
  'BrainCircuitFilled',
  'BriefcaseFilled',
  'BuildingFilled',
  'CalendarFilled',
  'CallFilled',
  'CameraFilled',
  'ChatFilled',
  'CheckmarkCircleFilled',
  'ClockFilled',
  'CloudFilled',
  'CouchFilled',
  'CubeFilled',
  'DataPieFilled',
  'DataTrendingFilled',
  'DiamondFilled',
  'DoorArrowRightFilled',
  'DumbbellFilled',
  'EmojiFilled',
  'FireFilled',
  'FlagFilled',
  'FoodAppleFilled',
  'GiftFilled',
  'GlobeFilled',
  'HandRightFilled',
  'HatGraduationFilled',
  'HeartFilled',
  'HomeFilled',
  'KeyFilled',
  'LightbulbFilled',
  'LocationFilled',
  'LockClosedFilled',
  'MailFilled',
  'MegaphoneFilled',
  'MoneyFilled',
  'PeopleFilled',
  'PersonFilled',
  'PuzzlePieceFilled',
  'RocketFilled',
  'SavingsFilled',
  'ScalesFilled',
  'SearchFilled',
  'SettingsFilled',
  'ShieldCheckmarkFilled',
  'SparkleFilled',
  'StarFilled',
  'TargetFilled',
  'ThumbLikeFilled',
  'ToolboxFilled',
  'TrophyFilled',
  'VehicleCarFilled',
  'VehicleTruckFilled',
  'WarningFilled',
  'WeatherSunnyFilled',
  'WrenchFilled',
];

const color = '#404040';
const inch = 96;

/** Such as "Vehicle car" for `VehicleCarFilled`. */
const labelOf = (name: string) =>
  name.replace(/Filled$|\d/g, '').replace(/(?<!^)[A-Z]/g, letter => ` ${letter.toLowerCase()}`);

/** An icon as a drawing (SVG) of this size in pixels; nothing for a name that there isn't. */
export function drawingOf(name: string, size = inch): string | undefined {
  const drawing = icons[name]?.[1];
  if (!drawing) return undefined;
  const [width, ...paths] = drawing;
  const each = paths.map(path => `<path d="${path}"/>`).join('');
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${width}" width="${size}" height="${size}" fill="${color}">${each}</svg>`;
}

/** The icons as galleries show them. */
export const iconChoices: readonly Choice[] = offered.flatMap(name => {
  const svg = drawingOf(name, 24);
  return svg
    ? [{ value: name, label: labelOf(name), picture: `data:image/svg+xml,${encodeURIComponent(svg)}` }]
    : [];
});

/** What an editor answers: how a picture comes into its document. */
interface IconPlace {
  readonly readOnly: boolean;
  put(icon: Blob, name: string): Promise<unknown>;
}

/** `group` is where they stand in the Insert tab. */
export const iconCommands = (group = tr('Images')) =>
  commandTable(
    (place: IconPlace) => ({ place, enabled: !place.readOnly }),
    [
      {
        id: 'insert.icon',
        label: tr('Icons'),
        icon: 'Emoji',
        run: async ({ place }, name = '') => {
          const svg = drawingOf(name);
          if (svg) await place.put(new Blob([svg], { type: 'image/svg+xml' }), labelOf(name));
        },
      },
    ],
    {
      ribbon: {
        insert: [
          {
            label: group,
            controls: [
              {
                kind: 'gallery',
                command: 'insert.icon',
                choices: iconChoices,
                button: tr('Icons'),
                large: true,
                smallTiles: true,
              },
            ],
          },
        ],
      },
    },
  );
