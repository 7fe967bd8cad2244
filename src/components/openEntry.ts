import { hasPage, pages, routeOfModule, toast } from '@/platform'
import { isKnownHost, session } from '@/api'
import { kept } from '@/store'

/** What a menu module, a common function or one of the chain's menus opens. */
export interface Entry {
  /** The key of the page, for an entry whose code was defined by the chain. */
  url?: string | null
  /** The address of the page. It may be in either of these two fields. */
  router?: string | null
  goToUrl?: string | null
  finerptUrl?: string | null
  /** 3 if `finerptUrl` is a report. Otherwise that is a web page of the chain, for functions without a page here. */
  isFinerpt?: number
  /** The values that the web content needs: "{userId}-{storeId}/…"; only the part before the "/" counts. */
  fineRptParm?: string | null
}

const partnerPage = '/pages/webviewContainerWdz/webviewContainerWdz'
const chainPage = '/pages/h5Entry/h5Entry'
const webPage = '/pages/webviewContainer/webviewContainer'

/** Parameter and value, by the names in the back end's settings. */
function contextValue(name: string): [parameter: string, value: unknown] | undefined {
  const user = session.user.value
  switch (name) {
    case 'userId':
      return ['userId', user?.userId]
    case 'groupId':
      return ['groupId', user?.groupId]
    case 'platfrom':
      return ['platformType', user?.platformType]
    case 'storeId':
      return ['storeId', kept.CurrentShopID.get()]
    case 'ouId':
      return ['ouId', user?.id]
    case 'customerId':
      return ['customerId', kept.ContactDetail.get()?.id ?? 0]
  }
}

function webAddress(entry: Entry) {
  const finerptUrl = entry.finerptUrl ?? ''
  const names = (entry.fineRptParm ?? '')
    .split('/')[0]
    .split('-')
    .map((name) => name.replace(/[{}]/g, ''))
  // Only known hosts get the user's ids.
  const values = isKnownHost(finerptUrl) ? names.map(contextValue).filter((pair) => pair !== undefined) : []
  // This list's web page draws a bar of another colour.
  const colour = finerptUrl.includes('visitBaby/activityList') ? '&color=%23FFF8F4' : ''
  return `${webPage}?link=${finerptUrl}${values.map(([name, value]) => `&${name}=${value ?? ''}`).join('')}${colour}`
}

/** The page of a menu entry: the page of its code, else the page with its address, else the page of its key. */
export const pageOfEntry = ({ url, router, goToUrl }: Entry, code: string) =>
  routeOfModule(code) ?? [router, goToUrl].find((page) => page && hasPage(page)) ?? routeOfModule(url ?? '')

function entryAddress(entry: Entry, code: string) {
  if (code === 'appWdz') return `${partnerPage}?link=${entry.finerptUrl ?? ''}`
  if (entry.isFinerpt === 3) return webAddress(entry)
  return pageOfEntry(entry, code) ?? (entry.finerptUrl && `${chainPage}?src=${entry.finerptUrl}`)
}

/** Entries whose page doesn't exist are not shown. */
export const canOpenEntry = (entry: Entry, code: string) => hasPage(entryAddress(entry, code) ?? '')

/** Opens a menu module or a common function by its module code. */
export async function openEntry(entry: Entry, code: string, missing = '暂无匹配路径') {
  const address = entryAddress(entry, code)
  if (!address) return toast(missing)
  await pages.openOwn(address)
}
