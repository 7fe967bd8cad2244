import { guessRights } from '@/api'
import { guessedRights } from '@/api/assumed'
import { registerPages, type PageDefinition } from '@/platform'

/** Every feature names its pages in a `routes.ts` of its own folder; the pages' code comes when they open. */
export function registerAllPages() {
  // Without a type parameter: the tests' cache knows by these very letters that the answer changes with the folders.
  const found = import.meta.glob('./pages/**/routes.ts', { eager: true, import: 'default' })
  for (const definitions of Object.values(found)) registerPages(definitions as PageDefinition[])
  guessRights(guessedRights)
}
