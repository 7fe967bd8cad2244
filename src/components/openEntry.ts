import { hasPage, pages, routeOfModule, toast } from '@/platform'
import { session } from '@/api'
import { kept } from '@/store'

/** What a menu module or a common function says about the web content that it opens. */
export interface Entry {
  finerptUrl?: string
  /** 3: `finerptUrl` opens in the web-view container. */
  isFinerpt?: number
  /** The values the web content wants: "{userId}-{storeId}/…"; only what stands before the "/" counts. */
  fineRptParm?: string
}

const partnerPage = '/pages/webviewContainerWdz/webviewContainerWdz'
const webPage = '/pages/webviewContainer/webviewContainer'

/** Parameter and value by the name that the back end's settings use. */
function contextValue(name: string): [parameter: string, value: unknown] | undefined {
  const user = session.user.value
  switch (name) {
    case 'userId': return ['userId', user?.userId]
    case 'groupId': return ['groupId', user?.groupId]
    case 'platfrom': return ['platformType', user?.platformType]
    case 'storeId': return ['storeId', kept.CurrentShopID.get()]
    case 'ouId': return ['ouId', user?.id]
    case 'customerId': return ['customerId', kept.ContactDetail.get()?.id ?? 0]
  }
}

function webAddress({ finerptUrl = '', fineRptParm = '' }: Entry) {
  const names = fineRptParm.split('/')[0].split('-').map((name) => name.replace(/[{}]/g, ''))
  const values = names.map(contextValue).filter((pair) => pair !== undefined)
  return `${webPage}?link=${finerptUrl}${values.map(([name, value]) => `&${name}=${value ?? ''}`).join('')}`
}

function entryAddress(entry: Entry, code: string) {
  if (code === 'appWdz') return `${partnerPage}?link=${entry.finerptUrl ?? ''}`
  return entry.isFinerpt === 3 ? webAddress(entry) : routeOfModule(code)
}

/** Entries whose page doesn't exist are not shown. */
export const canOpenEntry = (entry: Entry, code: string) => hasPage(entryAddress(entry, code) ?? '')

/** Opens a menu module or a common function; `code` is its module code. */
export async function openEntry(entry: Entry, code: string) {
  const address = entryAddress(entry, code)
  if (!address) return toast('暂无匹配路径')
  await pages.root.open(address)
}
