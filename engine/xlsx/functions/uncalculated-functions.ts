// Functions that exist, but aren't calculated here: formulas with them keep the result that their file has.
import type { FunctionRecord } from './contract.ts';

/**
 * The records are keyed by the name as a formula writes it, so names with a point need quotes.
 * Their type leaves out `body`, so an entry has nothing to run, and code that reads this table
 * can't call one; a function that is to be calculated needs a record with a body, as in the
 * function tables. `stored` is given just where the name has a prefix, and PY has a longer one
 * than the others. Optional arguments stand in brackets, and … marks those that may go on.
 * `german` is missing where no separate German name is given.
 */
export const uncalculatedFunctions: Readonly<Record<string, Omit<FunctionRecord, 'body'>>> = {
  CUBEKPIMEMBER: {
    args: 'connection, kpi_name, kpi_property, [caption]',
    purpose: 'A key figure of a data cube',
    family: 'lookup',
    german: 'CUBEKPIELEMENT',
  },
  CUBEMEMBER: {
    args: 'connection, member_expression, [caption]',
    purpose: 'A member of a data cube',
    family: 'lookup',
    german: 'CUBEELEMENT',
  },
  CUBEMEMBERPROPERTY: {
    args: 'connection, member_expression, property',
    purpose: 'A property of a member of a data cube',
    family: 'lookup',
    german: 'CUBEELEMENTEIGENSCHAFT',
  },
  CUBERANKEDMEMBER: {
    args: 'connection, set_expression, rank, [caption]',
    purpose: 'The member at a place in a set of a data cube',
    family: 'lookup',
    german: 'CUBERANGELEMENT',
  },
  CUBESET: {
    args: 'connection, set_expression, [caption], [sort_order], [sort_by]',
    purpose: 'A set of members of a data cube',
    family: 'lookup',
    german: 'CUBEMENGE',
  },
  CUBESETCOUNT: {
    args: 'set',
    purpose: 'How many members a set of a data cube has',
    family: 'lookup',
    german: 'CUBEMENGENANZAHL',
  },
  CUBEVALUE: {
    args: 'connection, [member_expression1], …',
    purpose: 'A value of a data cube',
    family: 'lookup',
    german: 'CUBEWERT',
  },
  CALL: {
    args: 'register_id, [argument1], …',
    purpose: 'What a function of a program library gives',
    family: 'information',
  },
  DETECTLANGUAGE: {
    args: 'text',
    purpose: 'The language in which a text is written',
    family: 'text',
    stored: '_xlfn.',
  },
  FILTERXML: {
    args: 'xml, xpath',
    purpose: 'What a path finds in XML',
    family: 'text',
    german: 'XMLFILTERN',
    stored: '_xlfn.',
  },
  IMAGE: {
    args: 'source, [alt_text], [sizing], [height], [width]',
    purpose: 'A picture from an address',
    family: 'lookup',
    german: 'BILD',
    stored: '_xlfn.',
  },
  PY: {
    args: 'python_code, return_type, [value1], …',
    purpose: 'What a program in Python gives',
    family: 'information',
    stored: '_xlfn._xlws.',
  },
  QUERYSTRING: { args: 'text', purpose: 'A text as part of an address', family: 'text', stored: '_xlfn.' },
  'REGISTER.ID': {
    args: 'module_text, procedure, [type_text]',
    purpose: 'The number of a function of a program library',
    family: 'information',
  },
  RTD: {
    args: 'prog_id, server, topic1, …',
    purpose: 'A value that another program sends again and again',
    family: 'lookup',
  },
  'SQL.REQUEST': {
    args: 'connection_string, [output_ref], [driver_prompt], [query_text], [col_names_logical]',
    purpose: 'What a database answers',
    family: 'database',
  },
  STOCKHISTORY: {
    args: 'stock, start_date, [end_date], [interval], [headers], [property1], …',
    purpose: 'Former prices of a stock',
    family: 'financial',
    german: 'BÖRSENHISTORIE',
    stored: '_xlfn.',
    givesArray: true,
  },
  TRANSLATE: {
    args: 'text, [source_language], [target_language]',
    purpose: 'A text in another language',
    family: 'text',
    stored: '_xlfn.',
  },
  WEBSERVICE: {
    args: 'url',
    purpose: 'What an address answers',
    family: 'text',
    german: 'WEBDIENST',
    stored: '_xlfn.',
  },
};
