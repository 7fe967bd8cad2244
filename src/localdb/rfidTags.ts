import { deleteInformation } from './SQlite'

/** SQLite takes no more values at once. */
const mostCodes = 500

/** Removes tags that are on a bill by now, because its page must not offer them again. */
export async function forgetTags(of: { billCode: string; billType?: number; locationCode?: string }, codes: string[]) {
  for (let at = 0; at < codes.length; at += mostCodes)
    await deleteInformation('productUniqueCodeRfid', { ...of, productUniqueCode: codes.slice(at, at + mostCodes) })
}
