import type { CustomerDisplayData, ShownLine } from '../record'
import { element, webAddress } from './element'

export type Say = (key: string, text: string) => string

/** An amount as it was sent, with thousands separators. */
export function amountText(amount: number | string) {
  const [whole, ...decimals] = String(amount).split('.')
  return [whole.replace(/\B(?=(\d{3})+$)/g, ','), ...decimals].join('.')
}

/** Kinds of lines that are shown in another way. */
const kinds = { gift: 2, service: 89 }

/** The discount on a line's regular price, as Chinese shops state it: 9.5 means 95 % of the price. Empty without a discount. */
export function discountText({ saleTypeID, discount, retailPrice, payamount, qty }: ShownLine) {
  if (saleTypeID === kinds.service) return `${discount ?? ''}`
  const rate = Number(retailPrice) ? Number(payamount) / (Number(retailPrice) * qty) : 1
  const tenths = Number((rate * 10).toFixed(1))
  return tenths < 10 ? String(tenths) : ''
}

/** The promotion on a line: its sign and its text. */
export function promotionOf(line: ShownLine, say: Say): [sign: string, text: string] | undefined {
  const { saleTypeID, activiteId, activiteId1, activityName, activityName1, matchRule, matchRule1 } = line
  if (saleTypeID === kinds.service) return [say('service', '服务'), '']
  if (saleTypeID === kinds.gift) return activiteId > 0 ? ['换', activityName] : [say('Gifts', '赠品'), '']
  if (!(activiteId > 0)) return undefined
  const nameWithState = (name: string, isMet: unknown) => name + (isMet ? '' : `（${say('Unsatisfied', '未满足')}）`)
  return [
    '促',
    [nameWithState(activityName, matchRule), activiteId1 > 0 && nameWithState(activityName1, matchRule1)]
      .filter(Boolean)
      .join('，'),
  ]
}

function picture(address: string) {
  const box = element('div', 'picture')
  const href = address && webAddress(address)
  if (!href) return box
  const image = element('img')
  // Without a picture the drawing below it is visible.
  image.onerror = () => image.remove()
  image.src = href
  box.append(image)
  return box
}

function row(line: ShownLine, symbol: string, say: Say) {
  const promotion = promotionOf(line, say)
  const discount = discountText(line)
  return element(
    'li',
    '',
    promotion && element('p', 'promotion', element('b', '', promotion[0]), promotion[1]),
    picture(line.img),
    element(
      'div',
      'goods',
      element('strong', '', line.skuName),
      element(
        'small',
        '',
        `${symbol}${amountText(line.retailPrice)} `,
        element('i', '', discount && `${discount}${say('fracture', '折')}`),
      ),
    ),
    element(
      'div',
      'amount',
      element('strong', '', `${symbol}${amountText(line.payamount)}`),
      element('small', '', `${say('Qty', '数量')} X ${line.qty}`),
    ),
  )
}

/** The cart. Only changed lines are rendered again, since it may be long. */
export function cartList() {
  const list = element('ul')
  let drawnTexts: string[] = []
  return {
    list,
    draw({ allCollection, currencySymbol }: CustomerDisplayData, say: Say) {
      const texts = allCollection.map((line) => JSON.stringify(line))
      texts.forEach((text, at) => {
        if (text === drawnTexts[at]) return
        const newRow = row(allCollection[at], currencySymbol, say)
        if (at < drawnTexts.length) list.children[at].replaceWith(newRow)
        else list.append(newRow)
      })
      while (list.children.length > texts.length) list.lastElementChild!.remove()
      const isLonger =
        texts.length !== drawnTexts.length || texts[texts.length - 1] !== drawnTexts[drawnTexts.length - 1]
      drawnTexts = texts
      if (isLonger) list.lastElementChild?.scrollIntoView({ behavior: 'smooth', block: 'end' })
    },
  }
}
