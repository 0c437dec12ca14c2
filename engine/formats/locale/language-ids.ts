// Languages by their numbers: format codes name them so, as in [$-407], and fields and the older formats do.

const tags: Readonly<Record<number, string>> = Object.fromEntries(
  `401 ar-SA 402 bg-BG 403 ca-ES 404 zh-TW 405 cs-CZ 406 da-DK 407 de-DE 408 el-GR 409 en-US 40a es-ES 40b fi-FI
40c fr-FR 40d he-IL 40e hu-HU 40f is-IS 410 it-IT 411 ja-JP 412 ko-KR 413 nl-NL 414 nb-NO 415 pl-PL 416 pt-BR
417 rm-CH 418 ro-RO 419 ru-RU 41a hr-HR 41b sk-SK 41c sq-AL 41d sv-SE 41e th-TH 41f tr-TR 420 ur-PK 421 id-ID
422 uk-UA 423 be-BY 424 sl-SI 425 et-EE 426 lv-LV 427 lt-LT 429 fa-IR 42a vi-VN 42b hy-AM 42c az-Latn-AZ 42d eu-ES
42f mk-MK 436 af-ZA 437 ka-GE 438 fo-FO 439 hi-IN 43e ms-MY 43f kk-KZ 441 sw-KE 443 uz-UZ 444 tt-RU 445 bn-IN 446 pa-IN
447 gu-IN 449 ta-IN 44a te-IN 44b kn-IN 44c ml-IN 44e mr-IN 450 mn-MN 452 cy-GB 456 gl-ES 462 fy-NL 46e lb-LU
801 ar-IQ 804 zh-CN 807 de-CH 809 en-GB 80a es-MX 80c fr-BE 810 it-CH 813 nl-BE 814 nn-NO 816 pt-PT 81a sr-Latn-CS 81d sv-FI 83c ga-IE
c01 ar-EG c04 zh-HK c07 de-AT c09 en-AU c0a es-ES c0c fr-CA c1a sr-Cyrl-CS 1004 zh-SG 1007 de-LU 1009 en-CA 100a es-GT 100c fr-CH
1407 de-LI 1409 en-NZ 140a es-CR 140c fr-LU 1809 en-IE 180a es-PA 1c09 en-ZA 1c0a es-DO 200a es-VE 240a es-CO
280a es-PE 2c0a es-AR 300a es-EC 340a es-CL 380a es-UY 3c0a es-PY 400a es-BO 4009 en-IN 4409 en-MY 4809 en-SG`
    .split(/\s+/)
    .reduce<[number, string][]>((pairs, word, index, words) => {
      if (index % 2 === 0) pairs.push([Number.parseInt(word, 16), words[index + 1]]);
      return pairs;
    }, []),
);

/** Nothing for "no language", and for one that isn't listed. */
export const languageNumbered = (number: number): string | undefined => tags[number];

/** Nothing for a language that isn't listed. */
export const languageNumber = (tag: string | undefined): string | undefined =>
  Object.keys(tags).find(number => tags[Number(number)] === tag);

/** The language tag behind the hyphen of a bracket: a number (its upper half tells digits and calendar) or a tag. */
export function languageTag(written: string): string | undefined {
  if (/^[0-9a-f]{1,8}$/i.test(written)) return tags[Number.parseInt(written, 16) & 0xffff];
  return /^[a-z]{2,3}(?:-[a-z0-9]{2,8})*$/i.test(written) ? written : undefined;
}
