// A deck whose slide masters are gone gets plain ones: layouts, and the slides on them, can't do without.
import { strFromU8, strToU8 } from 'fflate';
import { relationshipsIn, relationshipsPart, relativeTarget } from '#core/package/relationships.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { parseXml } from '#core/xml/parse.ts';
import { dropLostReferences } from './loose-ends.ts';
import type { Parts } from './rescued-parts.ts';

const relationshipType = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const head = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';
/** Far behind those that other masters and their layouts have. */
const firstId = 4_000_000_000;

const colors = ['accent1', 'accent2', 'accent3', 'accent4', 'accent5', 'accent6', 'hlink', 'folHlink'];
const colorMap = `<p:clrMap bg1="lt1" tx1="dk1" bg2="lt2" tx2="dk2" ${colors.map(name => `${name}="${name}"`).join(' ')}/>`;

export function replaceLostMasters(parts: Parts): void {
  leadToMasters(parts);
  const layouts = Map.groupBy(
    [...parts.keys()].filter(part => /^ppt\/slideLayouts\/[^/]+\.xml$/.test(part)),
    layout => masterOf(parts, layout),
  );
  let id = firstId;
  for (const [master, own] of layouts) {
    if (master === undefined || parts.has(relationshipsPart(master))) continue;
    const number = /(\d*)\.xml$/.exec(master)?.[1] ?? '';
    const entries = own.map((_, index) => `<p:sldLayoutId id="${id++}" r:id="rId${index + 1}"/>`);
    if (parts.has(master)) listLayouts(parts, master, entries);
    else
      parts.set(
        master,
        strToU8(
          `${head}<p:sldMaster xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" xmlns:r="${relationshipType}" xmlns:p="http://schemas.openxmlformats.org/presentationml/2006/main"><p:cSld><p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/></p:spTree></p:cSld>${colorMap}<p:sldLayoutIdLst>${entries.join('')}</p:sldLayoutIdLst></p:sldMaster>`,
        ),
      );
    const theme = `ppt/theme/theme${number}.xml`;
    lead(parts, master, [...own.map(layout => ['slideLayout', layout] as const), ['theme', theme]]);
  }
}

/** A master that lost its links keeps what it draws itself, and gets its layouts back. */
function listLayouts(parts: Parts, master: string, entries: readonly string[]): void {
  dropLostReferences(parts, master);
  const listed = strFromU8(parts.get(master)!).replace(
    /(<((?:\w+:)?sldLayoutIdLst)[^>]*>)[\s\S]*?(<\/\2>)/,
    (_, start, _name, end) => start + entries.join('') + end,
  );
  parts.set(master, strToU8(listed));
}

/** A layout that lost its own links belongs to the master that lists it. */
function leadToMasters(parts: Parts): void {
  for (const master of [...parts.keys()].filter(part => /^ppt\/slideMasters\/[^/]+\.xml$/.test(part))) {
    const links = parts.get(relationshipsPart(master));
    for (const { type, target } of links ? relationshipsIn(parseXml(links), master) : [])
      if (type.endsWith('/slideLayout') && parts.has(target) && !parts.has(relationshipsPart(target)))
        lead(parts, target, [['slideMaster', master]]);
  }
}

/** Gives a part its links, each a type and another part. */
function lead(parts: Parts, from: string, to: readonly (readonly [type: string, part: string])[]): void {
  const links = to.map(
    ([type, part], index) =>
      `<Relationship Id="rId${index + 1}" Type="${relationshipType}/${type}" Target="${escapeXml(relativeTarget(from, part))}"/>`,
  );
  parts.set(
    relationshipsPart(from),
    strToU8(
      `${head}<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${links.join('')}</Relationships>`,
    ),
  );
}

function masterOf(parts: Parts, layout: string): string | undefined {
  const links = parts.get(relationshipsPart(layout));
  if (!links || !strFromU8(links).includes('slideMaster')) return undefined;
  return relationshipsIn(parseXml(links), layout).find(({ type }) => type.endsWith('/slideMaster'))?.target;
}
