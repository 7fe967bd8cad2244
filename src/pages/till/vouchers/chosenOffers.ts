import { shallowReactive } from 'vue'
import { patch } from '@/common'
import type { Offer, OfferKind } from './offer'

const nothing = () => ({
  couponSelectedCollection: [] as Offer[],
  /** The kind of all chosen offers. */
  couponSelectedType: 1 as OfferKind,
})

/** The offers that the member wants for points. */
export const chosenOffers = shallowReactive(nothing())
export const forgetOffers = () => void patch(chosenOffers, nothing())
