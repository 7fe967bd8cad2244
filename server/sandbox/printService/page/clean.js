import purify from './purify.js'

/** What is printed, without anything that could run or lead elsewhere. Tables keep their style and the marks of page numbers. */
export const clean = (html) => purify.sanitize(html, { ADD_ATTR: ['tdata'], FORCE_BODY: true })
