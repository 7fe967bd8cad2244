import { call, pictureUrl, ServerError, showError, useTexts } from '@/api'
import { withLoading } from '@/platform'
import { till } from '@/pos/sale'
import { scanPatience, useScanner } from '@/scan'
import { askToReload } from '@/tillServices'
import { addCards, restoreCards, giftCardSales } from './cardCart'
import { discountOf, type GiftCardLine } from './giftCard'
import { unsoldCard } from './unsoldCards'

/** The organisation to which the loaded member centre belongs. */
let centreOf: number | undefined

/** Opens the sale of cards, and brings in those whose number is scanned or typed. */
export function useGiftCards(onReady: () => unknown) {
  const t = useTexts('appGiftCardSales')

  async function basicData(): Promise<void> {
    restoreCards()
    const { ouId } = till()
    if (centreOf !== ouId) giftCardSales.MemberCenterID = null
    centreOf = ouId
    try {
      await withLoading(t('LoadingText', '加载中，请稍候'), async () => {
        giftCardSales.MemberCenterID = await call.get<number>(
          'crmPort',
          'MemberInfoManagement/GetMemberCenterIdByOuIdAsync',
          { OuId: ouId },
        )
        const control = await call.get<{ paraValue?: string | number } | null>(
          'basicPort',
          'BasParaConfig/GetParaGrpcByCode',
          { ouId: giftCardSales.MemberCenterID, paraCode: 'giftCardReceiving' },
        )
        giftCardSales.giftCardReceiving = Number(control?.paraValue) === 1
      })
    } catch (error) {
      showError(error)
      if (await askToReload(t)) return basicData()
      giftCardSales.MemberCenterID ??= ouId
    }
    onReady()
  }

  async function find(cardCode: string): Promise<GiftCardLine> {
    const seller = { ...till(), openCollec: giftCardSales.giftCardReceiving }
    const found = await unsoldCard(seller, cardCode, scanPatience).catch((error: Error) => {
      error.message = t('queryFails', '查询失败') + error.message
      throw error
    })
    if (!found)
      throw new ServerError(
        t('NewSerI3Para80', '礼品卡不存在请检查后重试') +
          t('soldCardAtPayment', '。付款、查余额：收银台结算时选“礼品卡”'),
      )
    const { kind, card } = found
    const money = Number(kind.fixedDenomination)
    const initialValue = card.minDenomination > 0 ? card.minDenomination : card.maxDenomination
    const valueAndPrice = money
      ? { denomination: Number(card.denomination), actualPrice: Number(card.price) }
      : { denomination: initialValue, actualPrice: Number(card.price) || initialValue }
    return {
      giftCardDetailId: card.giftcardDetailId,
      giftCardCode: card.giftcardCode,
      saleOrderId: kind.id,
      giftCardName: kind.giftcardName,
      pictureUrl: pictureUrl(kind.backgroundPicture),
      money,
      price: kind.price,
      minDenomination: card.minDenomination,
      maxDenomination: card.maxDenomination,
      ...valueAndPrice,
      discount: discountOf(valueAndPrice),
      fixedDenominationStr: money ? t('FixedDenomination', '固定面额') : t('DynamicDenomination', '动态面额'),
    }
  }

  function add(card: GiftCardLine) {
    if (!addCards([card])) throw new ServerError(t('card_num_reset', '卡号已存在'))
  }
  const scanner = useScanner<GiftCardLine>(
    (_scan, card) => {
      add(card)
      scanner.feedback('success', card.giftCardName)
    },
    { cameraPause: 2000, lookUp: ({ code }) => find(code) },
  )

  /** Adds a card by its typed number. `onFound` is called if there is one: a wrong number stays in its field. */
  async function BarCodeCheckData(code: string, onFound: () => void) {
    if (!code) return
    try {
      const card = await withLoading(t('LoadingText', '查询商品中，请稍候'), () => find(code))
      onFound()
      add(card)
    } catch (error) {
      showError(error)
    }
  }
  return { t, basicData, scanner, BarCodeCheckData }
}
