import { storage } from '@/platform'

storage.place('session', 'setAllChannelsInvoiceReviewStorage', 'setallChannelsInvoiceMainDataBack')
