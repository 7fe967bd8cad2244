import { computed, ref } from 'vue'
import { call, useTexts } from '@/api'
import { usePagedList } from '@/components'
import { toast, withLoading } from '@/platform'
import { reportUnconfirmed } from '@/pos/counter'
import { till } from '@/pos/sale'
import { addCards, giftCardSales } from './cardCart'
import { amountOf, discountOf, sumOf, nearestInRange, type CardKind, type GiftCardLine } from './giftCard'

export interface CardRow {
  id: number
  card: string
}
/** The most cards of one kind that a sale takes at once. */
const mostCards = 999

/** Why this span of cards can't be searched, or nothing. */
export function rangeFault(start: string, end: string, t: (key: string, text: string) => string) {
  if (!start && !end) return undefined
  if (!start) return t('EnterStartCardNumber', '请输入开始卡号')
  if (!end) return t('EnterEndCardNumber', '请输入结束卡号')
  if (start.length !== end.length)
    return t('card_number_length_mismatch', '开始卡号与结束卡号长度不一致，请检查后重新输入！')
  return end < start ? t('endBeforeStart', '结束卡号不能小于开始卡号') : undefined
}

/** Cards of one kind to tick, which all get one face value and one price. */
export function useCardSelection(kind: CardKind) {
  const t = useTexts('appGiftCardSales')
  /** 1 by number, 2 from one number to another. */
  const select = ref<1 | 2>(1)
  const searchTerms = ref({ searchKey: '', cardCodeStart: '', cardCodeEnd: '' })
  /** Set once the ticked cards are in the sale: the page closes, and isn't drawn again for them. */
  let isAdded = false
  const inSale = computed<Set<number>>((before) =>
    isAdded && before ? before : new Set(giftCardSales.giftCardsList.map(({ giftCardDetailId }) => giftCardDetailId)),
  )
  const ticked = ref(new Set<number>())
  reportUnconfirmed(() => ticked.value.size > 0)
  const denomination = ref<string | number>(kind.money || '')
  const actualPrice = ref<string | number>(kind.price || '')

  const list = usePagedList<CardRow, object>({
    query: () => searchTerms.value,
    fetch({ skip, take, signal, query }) {
      const { ouId, shopId } = till()
      return call.get<{ items: CardRow[] | null; totalCount?: number }>(
        'crmPort',
        'CrmGiftCardSalesOrderManagement/GetMarketable',
        {
          id: kind.id,
          collecOuId: ouId,
          collecShopId: shopId,
          openCollec: giftCardSales.giftCardReceiving,
          cardCode: '',
          ...query,
          ids: [],
          SaleType: 0,
          skipCount: skip,
          maxResultCount: take,
        },
        { signal },
      )
    },
  })

  function searchBarcode(terms: Partial<typeof searchTerms.value>) {
    const newTerms = { searchKey: '', cardCodeStart: '', cardCodeEnd: '', ...terms }
    const fault = rangeFault(newTerms.cardCodeStart, newTerms.cardCodeEnd, t)
    if (fault) return toast(fault)
    ticked.value = new Set()
    searchTerms.value = newTerms
  }
  function changeSelect(now: 1 | 2) {
    select.value = now
    searchBarcode({})
  }

  const selectableCards = computed(() => list.items.value.filter(({ id }) => !inSale.value.has(id)))
  const allChecked = computed(
    () => selectableCards.value.length > 0 && ticked.value.size === selectableCards.value.length,
  )
  function tick(id: number) {
    const now = new Set(ticked.value)
    if (!now.delete(id)) now.add(id)
    ticked.value = now
  }
  /** All means all that were found, not only those on the screen so far. */
  async function tickAll() {
    if (allChecked.value) return void (ticked.value = new Set())
    await withLoading(t('LoadingText', '加载中，请稍候'), () => list.loadAll(mostCards))
    ticked.value = new Set(selectableCards.value.map(({ id }) => id))
    if (list.hasMore.value) toast(t('mostCardsTicked', '一次最多选择 {0} 张', list.items.value.length))
  }

  const priceText = () =>
    amountOf(actualPrice.value)
      .toFixed(2)
      .replace(/^0\.00$/, '')
  function worthText() {
    const amount = denomination.value === '' ? 0 : nearestInRange(amountOf(denomination.value), kind)
    return amount ? amount.toFixed(2) : ''
  }
  const SetPrice = () => void (actualPrice.value = priceText())
  const SetDenomination = () => void (denomination.value = worthText())
  const returnAllQty = computed(() => ({
    qty: ticked.value.size,
    amount: sumOf(ticked.value.size, amountOf(actualPrice.value)),
  }))

  /** Adds the ticked cards to the sale; returns whether it did. */
  function submit() {
    const valueAndPrice = { denomination: amountOf(worthText()), actualPrice: amountOf(priceText()) }
    const fault = !ticked.value.size
      ? t('ReturnGiftCardTips7', '至少选择一张礼品卡')
      : !valueAndPrice.denomination
        ? t('denominationValid', '礼品卡面额不能为0或者空，请检查明细')
        : !valueAndPrice.actualPrice && t('GiftCardRequisitionTips2', '实际售价应大于0且必填')
    if (fault) {
      SetDenomination()
      SetPrice()
      toast(fault)
      return false
    }
    const { id, giftcardName, pictureUrl = '', money, price, minDenomination, maxDenomination } = kind
    const common = {
      saleOrderId: id,
      giftCardName: giftcardName,
      pictureUrl,
      money,
      price,
      minDenomination,
      maxDenomination,
      ...valueAndPrice,
      discount: discountOf(valueAndPrice),
      fixedDenominationStr: money ? t('FixedDenomination', '固定面额') : t('DynamicDenomination', '动态面额'),
    }
    isAdded = true
    addCards(
      selectableCards.value
        .filter((row) => ticked.value.has(row.id))
        .map((row): GiftCardLine => ({ ...common, giftCardDetailId: row.id, giftCardCode: row.card })),
    )
    return true
  }

  return {
    t,
    select,
    changeSelect,
    searchBarcode,
    list,
    inSale,
    ticked,
    allChecked,
    tick,
    tickAll,
    denomination,
    actualPrice,
    SetPrice,
    SetDenomination,
    returnAllQty,
    submit,
  }
}
