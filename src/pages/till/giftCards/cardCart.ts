import { shallowReactive } from 'vue'
import { whenIdle } from '@/platform'
import { till } from '@/pos/sale'
import type { GiftCardLine } from './giftCard'
import { giftCards } from './kept'

/** The cards survive a reload, but not a new visit. */
const keptCards = () => giftCards.of(String(till().counterId))

/** Writing a thousand cards takes long: the screen shows them first, and a window that closes writes them at once. */
let writeNow: (() => void) | undefined
function keepSoon() {
  if (writeNow) return
  const [kept, cancelIdle] = [keptCards(), whenIdle(() => writeNow?.(), 100)]
  writeNow = () => {
    cancelIdle()
    writeNow = undefined
    kept.set(giftCardSales.giftCardsList)
  }
}
window.addEventListener('pagehide', () => writeNow?.())

/** The gift cards being sold. They are separate from the sale of goods. */
export const giftCardSales = shallowReactive({
  giftCardsList: [] as GiftCardLine[],
  /** The position of the line that is being changed. */
  giftCardsListClick: 0,
  /** The member centre only lets shops sell cards that they have received. */
  giftCardReceiving: false,
  /** The centre that issues the cards. */
  MemberCenterID: null as number | null,
})

export function SET_GIFT_DATA({ key: name, value }: { key: 'giftCardsList'; value: GiftCardLine[] }) {
  giftCardSales[name] = value
  keepSoon()
}

export function CLEAR_GIFT_STATE() {
  SET_GIFT_DATA({ key: 'giftCardsList', value: [] })
  giftCardSales.giftCardsListClick = 0
}

/** The cards that were scanned before a reload. */
export function restoreCards() {
  writeNow?.()
  giftCardSales.giftCardsList = keptCards().get() ?? []
  giftCardSales.giftCardsListClick = 0
}

/** Adds cards, but none twice. Returns how many were added. */
export function addCards(cards: GiftCardLine[]) {
  const known = new Set(giftCardSales.giftCardsList.map(({ giftCardCode }) => giftCardCode))
  const fresh = cards.filter(({ giftCardCode }) => !known.has(giftCardCode))
  SET_GIFT_DATA({ key: 'giftCardsList', value: [...giftCardSales.giftCardsList, ...fresh] })
  return fresh.length
}

export function removeCard(card: GiftCardLine) {
  const left = giftCardSales.giftCardsList.filter((other) => other !== card)
  SET_GIFT_DATA({ key: 'giftCardsList', value: left })
  if (giftCardSales.giftCardsListClick >= left.length) giftCardSales.giftCardsListClick = Math.max(0, left.length - 1)
}
