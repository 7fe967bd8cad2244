import { registerPages, type PageDefinition } from '@/platform'

/** Every feature names its pages in a `routes.ts` of its own folder; the pages' code comes when they open. */
export function registerAllPages() {
  const found = import.meta.glob<PageDefinition[]>('./pages/**/routes.ts', { eager: true, import: 'default' })
  for (const definitions of Object.values(found)) registerPages(definitions)
}
