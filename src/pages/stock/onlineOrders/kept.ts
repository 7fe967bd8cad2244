import { stored } from '@/platform'
import type { CertificateChanges } from './details/certificates'
import type { OmniNote } from './omniNote'

/** The field by which the list of online orders was searched last: its place among the choices, from 1 on. */
export const allChannelsInvoiceSearchType = stored<number>('allChannelsInvoiceSearchType', {
  in: 'local',
  until: 'removed',
})
/** An order with its consignee, for the page that edits its details. */
export const setAllChannelsInvoiceReviewStorage = stored<{
  data: OmniNote & Partial<CertificateChanges>
  /** `isLocked`: carrier and waybill can't be changed. */
  defaParams: { checkSuccessState: boolean; isLocked: boolean }
}>('setAllChannelsInvoiceReviewStorage', { in: 'session', until: 'signOut' })
export const setallChannelsInvoiceMainDataBack = stored<
  Pick<OmniNote, 'deliverer' | 'logisticsId' | 'logisticsName'> & Partial<CertificateChanges>
>('setallChannelsInvoiceMainDataBack', { in: 'session', until: 'signOut' })
