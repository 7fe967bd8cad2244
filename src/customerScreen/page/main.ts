import '@/olderBrowsers'
import { channelName, close, keyChannelName, pageStart, whoIsThere, type PassedKey } from '../channel'
import type { CustomerDisplayData } from '../record'
import { element } from './element'
import { amountText, cartList, type Say } from './lines'
import { mediaBox } from './media'
import './page.css'

declare global {
  interface Window {
    /**
     * The built-in second screen of a terminal calls this function with its records, and gets the page's messages through the
     * bridge.
     */
    receiveDisplayData?: (text: string) => void
    displayBridge?: { sendToApp: (text: string) => void }
  }
}

const cart = cartList()
const media = mediaBox()
const totals = element('footer')
const emptyHint = element('p', 'empty')
const side = element('section', 'cart', emptyHint, cart.list, totals)
document.body.append(side, media.box)

function drawTotals({ bottomTotalInformation, currencySymbol, salesTypeStatus }: CustomerDisplayData, say: Say) {
  const { totalQuantity, totalSum, amountPayable, preferentialAmount } = bottomTotalInformation
  const money = (amount: number | string) => currencySymbol + amountText(amount)
  const dueLine = element(
    'p',
    'due',
    element('span', '', `${say('common', '共')} ${Math.abs(totalQuantity)} ${say('piece', '件')}`),
    element('span', '', `${say('copeWith', '应付')}: `, element('b', '', money(amountPayable))),
  )
  const totalLine = element(
    'p',
    '',
    element('span', '', `${say('POSTotalAmount', '总额')}: ${money(totalSum)}`),
    // Gold has no list price, so at today's price the saved amount may be negative.
    ...(Number(preferentialAmount) > 0
      ? [element('span', '', `${say('AlreadySaved', '已省')}: ${money(preferentialAmount)}`)]
      : []),
  )
  totals.replaceChildren(...(!salesTypeStatus || salesTypeStatus.isShowDiscount ? [dueLine] : []), totalLine)
}

function receiveDisplayData(text: string) {
  const record = JSON.parse(text) as CustomerDisplayData
  const say: Say = (key, chinese) => record.POSCashRegisterLanguage?.[key] || chinese
  document.body.className = `type${record.type}`
  media.draw(record.posDualScrpv)
  if (record.type !== 3) return
  cart.draw(record, say)
  drawTotals(record, say)
  emptyHint.textContent = record.allCollection.length ? '' : say('PleaseAddProduct', '请添加商品')
}

document.body.className = 'type1'
window.receiveDisplayData = receiveDisplayData

const channel = new BroadcastChannel(channelName)
function tell(isRendering: boolean) {
  const text = JSON.stringify({ isRendering })
  if (window.displayBridge) window.displayBridge.sendToApp(text)
  else channel.postMessage(text)
}
channel.onmessage = ({ data }: MessageEvent<string>) => {
  if (data === whoIsThere) tell(true)
  else if (data === close) window.close()
  // Tells the till that this page is open.
  else if (!data.startsWith('{"isRendering"')) receiveDisplayData(data)
}
window.addEventListener('pagehide', () => tell(false))

const keys = new BroadcastChannel(keyChannelName)
/**
 * A scanner types into the window that was opened or touched last, so this page passes its keys on to the till. It doesn't
 * pass on Esc, which would close a sheet there, or keys with Ctrl, which scanners send between the parts of a code.
 */
function passOn(event: KeyboardEvent) {
  const { type, key, code, shiftKey, ctrlKey, timeStamp } = event
  const pressed: PassedKey = { type, key, code, shiftKey, at: pageStart() + timeStamp }
  // At "/" Firefox opens a search, which would take the rest of the code.
  if (key === '/' || key === "'") event.preventDefault()
  if (key !== 'Escape' && !ctrlKey) keys.postMessage(pressed)
}
window.addEventListener('keydown', passOn)
window.addEventListener('keyup', passOn)

requestAnimationFrame(() => tell(true))
