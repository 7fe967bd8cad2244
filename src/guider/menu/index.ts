/**
 * The functions in the menu of guides, and those that a guide has put on the home page. Begin with `functions.ts`.
 */
export {
  codeOf,
  functionText,
  guiderFunctions,
  openAllowed,
  openFunction,
  shortcuts,
  type GuiderFunction,
} from './functions'
