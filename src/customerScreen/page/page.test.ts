import { expect, test, vi } from 'vitest'
import { customerScreen, isRendering } from '../multiScreen'
import type { CustomerDisplayData, Media, ShownLine } from '../record'
import { webAddress } from './element'
import { amountText, cartList, discountText, promotionOf } from './lines'
import { chosenMedia, mediaBox } from './media'

const line: ShownLine = {
  saleTypeID: 4,
  skuName: '上衣',
  retailPrice: 100,
  discount: 1,
  payamount: 170,
  qty: 2,
  activiteId: 0,
  activiteId1: 0,
  activityName: '',
  activityName1: '',
  matchRule: false,
  matchRule1: false,
  img: '',
}
const say = (_key: string, text: string) => text

test.each<[Partial<ShownLine>, string, ReturnType<typeof promotionOf>]>([
  [{}, '8.5', undefined],
  [{ retailPrice: 0 }, '', undefined],
  [{ saleTypeID: 89, discount: 0 }, '0', ['服务', '']],
  [{ saleTypeID: 89, discount: undefined }, '', ['服务', '']],
  [{ saleTypeID: 2 }, '8.5', ['赠品', '']],
  [{ saleTypeID: 2, activiteId: 1, activityName: '加价购' }, '8.5', ['换', '加价购']],
  [{ activiteId: 1, activityName: '满减', matchRule: true }, '8.5', ['促', '满减']],
  [
    { activiteId: 1, activityName: '满减', matchRule: true, activiteId1: 2, activityName1: '第二件' },
    '8.5',
    ['促', '满减，第二件（未满足）'],
  ],
])('the customer sees a line’s discount and its reason: %j', (change, discount, promotion) => {
  const shown = { ...line, ...change }
  expect([discountText(shown), promotionOf(shown, say)]).toEqual([discount, promotion])
})

test('amounts keep their decimals, and pictures are only loaded by http(s)', () => {
  expect([1234567.5, '1234.5678', '-1234', 0].map(amountText)).toEqual(['1,234,567.5', '1,234.5678', '-1,234', '0'])
  // eslint-disable-next-line no-script-url -- the fault that is looked for
  expect(['javascript:alert(1)', 'data:text/html,x', 'https://a.test/x y.png'].map(webAddress)).toEqual([
    undefined,
    undefined,
    'https://a.test/x%20y.png',
  ])
})

test('a change of the cart renders one line again, and its texts are never parsed as HTML', () => {
  Element.prototype.scrollIntoView = vi.fn()
  const { list, draw } = cartList()
  const record = (allCollection: ShownLine[]) => ({ allCollection, currencySymbol: '￥' }) as CustomerDisplayData
  draw(record([line, { ...line, skuName: '<img src=x>' }]), say)
  const [first, second] = list.children
  expect(second.querySelector('strong')!.textContent).toBe('<img src=x>')
  draw(record([line, { ...line, qty: 3 }]), say)
  expect([list.children[0] === first, list.children[1] === second]).toEqual([true, false])
  draw(record([]), say)
  expect(list.children).toHaveLength(0)
})

test('the customer screen shows the amount saved, but not for gold without a list price', async () => {
  await import('./main')
  const shown = (preferentialAmount: string) => {
    const bottomTotalInformation = { totalQuantity: 1, totalSum: '0.00', amountPayable: '8567.00', preferentialAmount }
    const record = { type: 3, currencySymbol: '￥', allCollection: [line], bottomTotalInformation, posDualScrpv: [] }
    window.receiveDisplayData!(JSON.stringify(record))
    return document.querySelector('footer')!.textContent
  }
  expect(shown('12.00')).toContain('已省: ￥12')
  expect(shown('-8567.00')).not.toContain('已省')
})

test('the customer’s window passes scans to the till at their pace, without Esc and separators', async () => {
  await import('./main')
  const stop = customerScreen().follow(() => {})
  const heard: KeyboardEvent[] = []
  const hear = (event: Event) => {
    // In this test, both windows are the same one.
    event.stopPropagation()
    heard.push(event as KeyboardEvent)
  }
  for (const type of ['keydown', 'keyup']) document.body.addEventListener(type, hear)
  for (const [at, key] of ['A', 'Escape', ']', '6'].entries())
    for (const type of ['keydown', 'keyup']) {
      const event = new KeyboardEvent(type, { key, shiftKey: key === 'A', ctrlKey: key === ']' })
      Object.defineProperty(event, 'timeStamp', { value: 1000 + at * 5 })
      window.dispatchEvent(event)
    }
  await vi.waitFor(() => expect(heard).toHaveLength(4))
  expect(heard.map(({ type, key, shiftKey }) => [type, key, shiftKey])).toEqual([
    ['keydown', 'A', true],
    ['keyup', 'A', true],
    ['keydown', '6', false],
    ['keyup', '6', false],
  ])
  // The clock counts whole milliseconds.
  expect(Math.abs(heard[2].timeStamp - heard[0].timeStamp - 15)).toBeLessThan(5)
  // Firefox must not open its search.
  const slash = new KeyboardEvent('keydown', { key: '/', cancelable: true })
  window.dispatchEvent(slash)
  expect(slash.defaultPrevented).toBe(true)
  stop()
})

test('the last film plays, pictures keep their order, and one that fails leaves no gap', () => {
  const media = (spaceTypeId: number, pathUrl: string, seq: number, more: Partial<Media> = {}): Media => ({
    spaceTypeId,
    pathUrl,
    seq,
    isShow: true,
    ...more,
  })
  const all = [
    media(2, 'https://a/1.mp4', 1),
    media(1, 'https://a/b.png', 2, { slideshowSecond: 4 }),
    media(1, 'https://a/a.png', 1),
    media(2, 'https://a/2.mp4', 2),
    media(1, 'https://a/hidden.png', 0, { isShow: false }),
  ]
  expect(chosenMedia(all)).toEqual({
    film: 'https://a/2.mp4',
    pictures: ['https://a/a.png', 'https://a/b.png'],
    seconds: 10,
  })
  const { box, draw } = mediaBox()
  draw(all)
  box.querySelector('img')!.dispatchEvent(new Event('error'))
  expect([...box.querySelectorAll('img')].map(({ src, className }) => [src, className])).toEqual([
    ['https://a/b.png', 'now'],
  ])
  const film = box.querySelector('video')
  draw([...all])
  expect(box.querySelector('video')).toBe(film)
})

test.each<[unknown, boolean | undefined]>([
  ['{"isRendering":true}', true],
  [{ isRendering: false }, false],
  [{ data: '{"isRendering":true}' }, true],
  [{ code: 0, detail: { isRendering: true } }, true],
  ['ready', undefined],
  [null, undefined],
])('the page’s answer %j is understood in every form in which plug-ins pass it on', (answer, said) =>
  expect(isRendering(answer)).toBe(said),
)
