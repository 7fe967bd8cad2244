/**
 * The app's own texts in English, for everybody who doesn't read Chinese: a file for each feature. `npm run texts` adds what is
 * missing. Texts that chains have in their packs have their English there.
 */
const files = import.meta.glob<Record<string, string>>('./*.json', { eager: true, import: 'default' })
export const english: Record<string, string> = Object.assign({}, ...Object.values(files))
