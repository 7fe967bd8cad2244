import { setGuessedRights } from '@/api'
import { guessedRights } from '@/api/assumed'
import { registerPages, type PageDefinition } from '@/platform'

/** Every feature names its pages in a `routes.ts` of its own folder; the pages' code is loaded when they open. */
export function registerAllPages() {
  // Written without a type parameter, because the tests' cache looks for exactly this text to know that the result
  // changes with the folders.
  const found = import.meta.glob('./pages/**/routes.ts', { eager: true, import: 'default' })
  for (const definitions of Object.values(found)) registerPages(definitions as PageDefinition[])
  setGuessedRights(guessedRights)
}
