// The newer effects on letters, which stand behind a run's older properties in an order of their own.
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import type { RunChange } from './run-changes.ts';

const names = [
  'glow',
  'shadow',
  'reflection',
  'textOutline',
  'textFill',
  'scene3d',
  'props3d',
  'ligatures',
  'numForm',
  'numSpacing',
  'stylisticSets',
  'cntxtAlts',
] as const;

type Name = (typeof names)[number];

/** Effects as they begin; their strength and colors follow the theme. */
const usual = {
  textOutline:
    '<w14:textOutline w14:w="9525" w14:cap="rnd" w14:cmpd="sng" w14:algn="ctr"><w14:solidFill><w14:schemeClr w14:val="accent1"/></w14:solidFill><w14:prstDash w14:val="solid"/><w14:round/></w14:textOutline>',
  shadow:
    '<w14:shadow w14:blurRad="50800" w14:dist="38100" w14:dir="2700000" w14:sx="100000" w14:sy="100000" w14:kx="0" w14:ky="0" w14:algn="tl"><w14:srgbClr w14:val="000000"><w14:alpha w14:val="60000"/></w14:srgbClr></w14:shadow>',
  glow: '<w14:glow w14:rad="101600"><w14:schemeClr w14:val="accent1"><w14:alpha w14:val="60000"/></w14:schemeClr></w14:glow>',
  reflection:
    '<w14:reflection w14:blurRad="6350" w14:stA="55000" w14:stPos="0" w14:endA="300" w14:endPos="45500" w14:dist="0" w14:dir="5400000" w14:sx="100000" w14:sy="-100000" w14:kx="0" w14:ky="0" w14:algn="bl"/>',
} as const;

const word2010 = 'http://schemas.microsoft.com/office/word/2010/wordml';

/** An older property may have the same name, under the prefix of the text. */
const rankOf = (node: LosslessNode, prefix: string): number =>
  node.name.startsWith(`${prefix}:`) ? -1 : names.indexOf(localName(node) as Name);

/** Gives letters one of the effects, or takes it away. */
export const textEffect = (name: keyof typeof usual, isOn: boolean): RunChange =>
  newerProperty(name, isOn ? usual[name] : null);

/** Colors of their own that letters have would cover the one that a person chooses. */
export const withoutTextFill: RunChange = newerProperty('textFill', null);

function newerProperty(name: Name, xml: string | null): RunChange {
  const rank = names.indexOf(name);
  return (properties, { prefix, passesOver }) => {
    const others = properties.children.filter(
      each => typeof each === 'string' || rankOf(each, prefix) !== rank,
    );
    if (others.length < properties.children.length) properties.children = others;
    if (xml === null) return;
    passesOver?.('w14', word2010);
    const node = first(parseLossless(xml.replace(' ', ` xmlns:w14="${word2010}" `)))!;
    const next = elements(properties).find(
      each => rankOf(each, prefix) > rank || localName(each) === 'rPrChange',
    );
    const at = next ? properties.children.indexOf(next) : properties.children.length;
    properties.children.splice(at, 0, node);
  };
}
