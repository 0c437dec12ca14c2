// What surrounds the sheets of a workbook that is a web page: a page with two frames, a strip of tabs in the lower one, and
// the list of all files.
import { escapeText } from '#core/xml/entities.ts';

export interface SheetFile {
  /** As its tab says. */
  readonly name: string;
  readonly file: string;
}

const crlf = '\r\n';
const generator = '<meta name=Generator content="Kestro">';
const quoted = (text: string) => escapeText(text).replaceAll('"', '&quot;');
/** As a link names a file. */
const address = (file: string) => quoted(encodeURI(file).replaceAll('#', '%23').replaceAll('?', '%3F'));

/** `folder` holds all other files. */
export const mainPage = (title: string, folder: string, [first]: readonly SheetFile[]): string =>
  [
    '<html xmlns:o="urn:schemas-microsoft-com:office:office" xmlns:x="urn:schemas-microsoft-com:office:excel" xmlns="http://www.w3.org/TR/REC-html40">',
    '<head>',
    '<meta name="Excel Workbook Frameset">',
    '<meta http-equiv=Content-Type content="text/html; charset=utf-8">',
    '<meta name=ProgId content=Excel.Sheet>',
    generator,
    `<link rel=File-List href="${address(`${folder}/filelist.xml`)}">`,
    `<title>${escapeText(title)}</title>`,
    '</head>',
    '<frameset rows="*,39" border=0 frameborder=no framespacing=0>',
    ` <frame src="${address(`${folder}/${first?.file}`)}" name="frSheet">`,
    ` <frame src="${address(`${folder}/tabstrip.htm`)}" name="frTabs" marginwidth=0 marginheight=0>`,
    '</frameset>',
    '</html>',
    '',
  ].join(crlf);

/** `main` is the file of the page with the frames, beside the folder. */
export function tabStrip(main: string, folder: string, sheets: readonly SheetFile[]): string {
  const tab = ({ name, file }: SheetFile) =>
    ` <td bgcolor="#FFFFFF" nowrap><b><small><small>&nbsp;<a href="${address(file)}" target="frSheet"><font face="Arial" color="#000000">${escapeText(name)}</font></a>&nbsp;</small></small></b></td>\n`;
  return [
    `<html>${crlf}<head>\n`,
    `<meta http-equiv=Content-Type content="text/html; charset=utf-8">${crlf}`,
    `<meta name=ProgId content=Excel.Sheet>${crlf}${generator}${crlf}`,
    `<link id=Main-File rel=Main-File href="../${address(main)}">${crlf}`,
    `<!--[if IE]>${crlf}<base href="${address(`${folder}/tabstrip.htm`)}"${crlf}id="webarch_temp_base_tag">${crlf}<![endif]-->\n`,
    '<script>\nif (window.name != "frTabs")\n window.location.replace(document.getElementById("Main-File").href);\n</script>\n',
    '<style>\na { text-decoration: none; color: #000000; font-size: 9pt; }\n</style>\n</head>\n',
    '<body topmargin=0 leftmargin=0 bgcolor="#808080">\n<table border=0 cellspacing=1>\n <tr>\n',
    ...sheets.map(tab),
    ` </tr>\n</table>\n</body>\n</html>${crlf}${crlf}`,
  ].join('');
}

/** `files` are those of the sheets and their pictures. */
export function fileList(main: string, files: readonly string[]): string {
  const entries = ['stylesheet.css', 'tabstrip.htm', ...files, 'filelist.xml'];
  return [
    '<xml xmlns:o="urn:schemas-microsoft-com:office:office">',
    ` <o:MainFile HRef="../${address(main)}"/>`,
    ...entries.map(file => ` <o:File HRef="${address(file)}"/>`),
    '</xml>',
    '',
  ].join(crlf);
}
