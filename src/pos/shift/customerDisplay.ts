import { watch } from 'vue'
import { call, pictureUrl, smallPictureUrl } from '@/api'
import { ownCurrencySign } from '@/common'
import {
  customerScreen,
  customerScreenUrl,
  type CustomerDisplayData,
  type Media,
  type ShownLine,
} from '@/customerScreen'
import { device } from '@/platform'
import { atCounter, sale } from '../sale/state'
import { due } from '../payment/money'
import { DigitalTypeParameters } from '../counter/parameters'
import { perLine } from '../sale/perLine'
import { cart, order, till } from '../sale/sale'

/** What the customer reads of a line. */
const shownLine = perLine(
  ({
    saleTypeID,
    skuName,
    productName,
    retailPrice,
    discount,
    payamount,
    qty,
    activiteId,
    activiteId1,
    activityName,
    activityName1,
    matchRule,
    matchRule1,
    img,
  }): ShownLine => {
    const text = (amount: number) => amount.toFixed(DigitalTypeParameters('SD0028'))
    return {
      saleTypeID,
      skuName: String(skuName || productName),
      retailPrice: text(retailPrice),
      discount,
      payamount: text(payamount),
      qty,
      activiteId,
      activiteId1,
      activityName,
      activityName1,
      matchRule,
      matchRule1,
      img: String(img ?? ''),
    }
  },
)

/** The last picture on the customer's screen, for a page that opens later or has been reloaded. */
let lastType: 1 | 2 | 3 | undefined

/** Shows the cart (3), the chain's pictures (2) or a quiet background (1). A shop without pictures of its own shows no cart. */
function sendToScreen(type: 1 | 2 | 3) {
  const media = type === 2 ? atCounter.groupDualScrpv : type === 3 ? atCounter.posDualScrpv : []
  if (type === 3 && !media.length) return
  lastType = type
  const screen = customerScreen()
  // A terminal's own screen may show what it gets without ever answering.
  if (!screen.isBuiltIn && !atCounter.isopenScreen) return
  const { qty, totalAmount, payamount, preferentialAmount } = order()
  const record: CustomerDisplayData = {
    currencySymbol: ownCurrencySign().replace('¥', '￥'),
    allCollection: cart().map(shownLine),
    type: type === 2 && !media.length ? 1 : type,
    bottomTotalInformation: {
      totalQuantity: qty,
      totalSum: totalAmount || '0.00',
      amountPayable: due() === Number(payamount) ? payamount : due().toFixed(2),
      preferentialAmount,
    },
    POSCashRegisterLanguage: {},
    posDualScrpv: media,
  }
  try {
    screen.sendToScreen(record)
  } catch (error) {
    // The next change is sent again.
    console.warn('not shown to the customer', error)
  }
}

/** Opens the customer's screen. */
export function openWithUrl() {
  try {
    customerScreen().openWithUrl(customerScreenUrl())
  } catch (error) {
    atCounter.isopenScreen = false
    const record = {
      groupId: 0,
      ouId: 0,
      shopId: 0,
      errorContext: '',
      requestData: customerScreenUrl(),
      responseData: JSON.stringify(String(error)),
      requestUrl: '打开副屏地址失败',
    }
    call
      .post('logPort', 'RetailLog/AddPosError', record, { quiet: true })
      .catch((reason) => console.warn('not posted', reason))
    throw error
  }
}

/** Opens the screen of a terminal that has one. The second window of a browser waits for a tap. */
export function openCustomerDisplay() {
  if (device.isPad && customerScreen().isBuiltIn) openWithUrl()
}

/** Closes the customer's screen. */
export function closeScreen() {
  atCounter.isopenScreen = false
  customerScreen().closeScreen()
}

const complete = (media: Media): Media => ({
  ...media,
  pathUrl: (media.spaceTypeId === 1 ? smallPictureUrl : pictureUrl)(media.pathUrl),
})
const shownOf = (media: Media[] | null | undefined) => (media ?? []).filter(({ isShow }) => isShow).map(complete)

async function GetGroupDualScrpv() {
  const answer = await call.post<{ basDualScreenPictureVideoDtos?: Media[] } | null>(
    'basicPort',
    'BasDualScreenManagement/GetDefaultPictureSettings',
    undefined,
    { quiet: true },
  )
  atCounter.groupDualScrpv = shownOf(answer?.basDualScreenPictureVideoDtos)
}

async function GetPosDualScrpv(isOver: () => boolean) {
  const { shopId, ouId, opAreaId } = till()
  const answer = await call.post<Media[] | null>(
    'basicPort',
    'BasDualScreenManagement/GetPosDualScrpv',
    { shopId, ouId, opAreaId },
    { quiet: true },
  )
  // A till that was left meanwhile has nothing to show any more.
  if (isOver()) return
  atCounter.posDualScrpv = shownOf(answer?.filter((media) => Number(media.ouId) > 0))
  sendToScreen(3)
}

const tenMinutes = 600_000

/** Shows each change of the cart for as long as a till is open, and then the chain's pictures. Returns a function to stop that. */
export function followCustomerDisplay(closed: () => void) {
  if (!device.isPad) return () => {}
  const screen = customerScreen()
  const timers = new Set<ReturnType<typeof setTimeout>>()
  let isOver = false
  /** Tries until it succeeds, but never once the till is left. */
  const load = (ask: () => Promise<void>): Promise<void> =>
    ask().catch(() => void (isOver || timers.add(setTimeout(load, tenMinutes, ask))))
  // A page that shows something already keeps it until there is more to show.
  void load(GetGroupDualScrpv)
    .then(() => load(() => GetPosDualScrpv(() => isOver)))
    .then(() => void (isOver || atCounter.posDualScrpv.length || sendToScreen(2)))

  const stops = [
    screen.follow((isRendering) => {
      // A screen that only reloads reports again within two seconds. Until then it doesn't count as closed.
      if (atCounter.isopenScreen && !isRendering) timers.add(setTimeout(() => atCounter.isopenScreen || closed(), 2000))
      atCounter.isopenScreen = isRendering
      if (lastType) sendToScreen(lastType)
    }),
    watch([() => sale.commodityCollectionData, due], () => sendToScreen(3)),
  ]
  return () => {
    isOver = true
    stops.forEach((stop) => stop())
    timers.forEach(clearTimeout)
    atCounter.posDualScrpv = []
    sendToScreen(2)
  }
}
