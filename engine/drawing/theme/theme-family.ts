// Which offered theme a document has: its part names a family, and which of that family's palettes it is.
import { attribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { attr, child, children, descendants, type XmlNode } from '#core/xml/node.ts';

export interface ThemeFamily {
  /** A GUID in braces. */
  readonly id: string;
  /** From 0, the theme as it is offered itself. */
  readonly variant: number;
}

const extension = '{05A4C25C-085E-4340-85A3-A5531E510DB2}';
const namespace = 'http://schemas.microsoft.com/office/thememl/2012/main';

export function readThemeFamily(theme: XmlNode | undefined): ThemeFamily | undefined {
  const [told] = children(child(theme, 'extLst'), 'ext').flatMap(each => descendants(each, 'themeFamily'));
  const id = attr(told, 'id').trim();
  const variant = Number.parseInt(attr(told, 'vid').slice(-3, -1), 16);
  return id ? { id, variant: variant || 0 } : undefined;
}

/** The id of a variant is that of its family but for the last two digits. */
const variantId = ({ id, variant }: ThemeFamily): string =>
  `${id.slice(0, -3)}${variant.toString(16).toUpperCase().padStart(2, '0')}}`;

/** `theme` is the part's root. */
export function writeThemeFamily(theme: LosslessNode, family: ThemeFamily): void {
  const told = create('thm15:themeFamily', {
    'xmlns:thm15': namespace,
    name: attribute(theme, 'name') ?? '',
    id: family.id,
    vid: variantId(family),
  });
  const list = first(theme, 'extLst');
  const others = list ? elements(list).filter(each => attribute(each, 'uri') !== extension) : [];
  const own = create(sameNamespace(theme, 'ext'), { uri: extension }, [told]);
  const next = create(sameNamespace(theme, 'extLst'), {}, [...others, own]);
  theme.children = [...theme.children.filter(each => each !== list), next];
}
