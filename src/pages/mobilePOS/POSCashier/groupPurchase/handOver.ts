import { storage } from '@/platform'

// What pages hand to each other belongs to this window.
storage.place('session', 'groupPurchaseOuData', 'groupsdGrouponReqBrand', 'groupPurchaseCollectionData', 'groupPurchaseChosen', 'groupPurchaseGoods', 'groupPurchaseDetails')
