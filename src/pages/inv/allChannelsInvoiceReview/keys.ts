import type { CertificateChanges } from './details/certificates'
import type { OmniNote } from './omniNote'

declare module '@/platform/storage' {
  interface StorageKeys {
    /** What the list of online orders was searched by last: its place among the choices, from 1 on. */
    allChannelsInvoiceSearchType: number
    /** An order with its consignee, for the page that edits its details. Whoever reads it removes it. */
    setAllChannelsInvoiceReviewStorage: { data: OmniNote & Partial<CertificateChanges>; defaParams: { checkSuccessState: boolean } }
    setallChannelsInvoiceMainDataBack: Pick<OmniNote, 'deliverer' | 'logisticsId' | 'logisticsName'> & Partial<CertificateChanges>
  }
}

declare module '@/platform/events' {
  interface AppEvents {
    /** An order has been accepted or rejected. The list beside or below it shows another state, but nothing has been sent. */
    omniNoteChanged: []
    /** The review of an order is complete, and perhaps its goods have gone. */
    checkSuccess: [id: number, isShipped: boolean]
  }
}
