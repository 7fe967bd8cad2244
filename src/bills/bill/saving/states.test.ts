import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import type { AddGoodsAnswer } from '../../questions'
import { events } from '@/platform'
import { noConnection, officeUser, refused, type Sent } from '#test/openPage'
import * as purchase from '#test/purchaseBill'
import { bill, linesOf, open, page, row, scan, service, shirt } from '#test/transferOut'
import { states } from './states'

/** The events in each state, while real pages save. */
const walked = vi.hoisted(() => ({ now: [] as string[], ever: new Set<string>() }))
vi.mock('./states', async (original) => {
  const own = await original<typeof import('./states')>()
  type Run = (save: unknown) => Promise<string>
  const watched = ([state, run]: [string, Run]): [string, Run] => [
    state,
    async (save) => {
      const happened = await run(save)
      walked.now.push(`${state} ${happened}`)
      walked.ever.add(`${state} ${happened}`)
      return happened
    },
  ]
  return {
    ...own,
    follow: (work: Record<string, Run>, from: never, save: unknown) =>
      own.follow(Object.fromEntries(Object.entries(work).map(watched)) as never, from, save),
  }
})
beforeEach(() => void (walked.now = []))

const [update, header, lines] = ['Update', 'GetResult', 'GetDtlResult'].map((method) => `${service}/${method}`)
const uncoded = { ...row, uniqueMgt: false, productUniqueCode: [] }
const trousers = { ...row, id: 2, outQty: 8 }
const withTrousers = { ...linesOf([shirt, trousers]), totalDto: { outQty: 14 } }
const byColleague = { ...bill, modifiedTime: '2', modifiedBy: '王强' }
const answer = (replies: object) => Object.assign(page.replies, replies)
const type = () => page.tap('增加', '保存')
/** Refuses the save until it is sent with the colleague's `modifiedTime`. */
const lockedSince = ({ fields }: { fields: { modifiedTime?: string } }) =>
  fields.modifiedTime === '2' ? { id: 57 } : refused('单据已被王强修改')

type Case = [steps: string[], save: () => unknown]
/** The first save of a new bill gets no answer, and these goods are entered before it is found. */
const foundBy = (enter: () => unknown): Case => [
  ['onItsWay noAnswer', 'lookedFor nobodyKnows', 'lookedFor goodsFollow', 'onItsWay done'],
  async () => {
    page.close()
    const made = { id: 57, billCode: 'CD57', createdTime: new Date().toISOString(), supplierName: '华美制衣', qty: 0 }
    const replies = {
      ...purchase.replies('ScmPoManager'),
      'ScmpoManager/Create': noConnection(),
      'ScmpoManager/QueryDataPaging': { pagedResultDtoList: { items: [made], totalCount: 1 } },
      'ScmPoManager/CreateOrUpdateByApp': null,
    }
    await purchase.open('purchaseOrder', { id: 0, user: purchase.supplierUser, replies })
    await vi.waitFor(() => purchase.page.find('采购价'))
    await purchase.page.tap('保存', '确定')
    enter()
    await purchase.page.tap('CD57')
    await vi.waitFor(() =>
      expect(purchase.page.sent('ScmPoManager/CreateOrUpdateByApp')).toMatchObject([
        { scmPoId: 57, detail: [{ skuId: 200 }] },
      ]),
    )
  },
]

const cases: Record<string, Case> = {
  'a save is answered': [['onItsWay done'], type],
  'what the bill has can’t be read before it goes out': [
    ['onItsWay notSent', 'refused isSaid'],
    async () => {
      page.close()
      await open('id=57', { [lines]: { ...linesOf([shirt]), pagedResultDtoList: { items: [shirt], totalCount: 9 } } })
      answer({ [lines]: noConnection() })
      await scan([uncoded])
    },
  ],
  'the answer is lost, and the typed quantity is there': [
    ['onItsWay noAnswer', 'lookedFor isThere'],
    () => {
      answer({ [update]: noConnection(), [lines]: { ...linesOf([{ ...shirt, outQty: 7 }]), totalDto: { outQty: 7 } } })
      return type()
    },
  ],
  'the answer is lost, nobody can look, and the next save begins with that': [
    ['onItsWay noAnswer', 'lookedFor nobodyKnows', 'lookedFor earlierIsMissing', 'onItsWay done'],
    async () => {
      answer({ [update]: noConnection(), [header]: noConnection() })
      await type()
      answer({ [update]: { id: 57 }, [header]: bill })
      await page.tap('确定', '保存')
    },
  ],
  'scans didn’t arrive, but may still be at work': [
    ['onItsWay noAnswer', 'lookedFor isMissing', 'refused mayStillCome'],
    () => {
      answer({ [update]: noConnection() })
      return scan([uncoded])
    },
  ],
  'the answer is lost, and the bill has only a colleague’s piece of the same size': [
    ['onItsWay noAnswer', 'lookedFor isMissing', 'refused mayStillCome'],
    () => {
      const theirs = { ...trousers, outQty: 1, outIqueBasicDto: [{ id: 1, productUniqueCode: 'U9' }] }
      answer({ [update]: noConnection(), [lines]: { ...linesOf([shirt, theirs]), totalDto: { outQty: 7 } } })
      return scan([{ ...row, qty: 1, productUniqueCode: ['U1'] }])
    },
  ],
  'the answer is lost, and a colleague has taken one of its coded pieces off again': [
    ['onItsWay noAnswer', 'lookedFor isThere'],
    async () => {
      const left = { ...trousers, outQty: 1, outIqueBasicDto: [{ id: 1, productUniqueCode: 'U1' }] }
      const hats = { ...trousers, id: 3, skuId: 300, outQty: 3 }
      answer({ [update]: noConnection(), [lines]: { ...linesOf([shirt, left, hats]), totalDto: { outQty: 10 } } })
      await scan([
        { ...row, qty: 2, productUniqueCode: ['U1', 'U2'] },
        { ...uncoded, skuId: 300, qty: 3 },
      ])
      await page.tap('已经保存')
    },
  ],
  'another device of this user was faster with the same goods, whose pieces have other codes': [
    ['onItsWay refusal', 'lookedFor colleagueWasFaster', 'overtaken goesOnTop', 'onItsWay done'],
    () => {
      const theirs = { ...trousers, outQty: 1, outIqueBasicDto: [{ id: 1, productUniqueCode: 'U9' }] }
      const hats = { ...trousers, id: 3, skuId: 300, outQty: 3 }
      answer({
        [update]: lockedSince,
        [header]: { ...byColleague, modifiedBy: officeUser.userName },
        [lines]: { ...linesOf([shirt, theirs, hats]), totalDto: { outQty: 10 } },
      })
      return scan([
        { ...row, qty: 1, productUniqueCode: ['U1'] },
        { ...uncoded, skuId: 300, qty: 3 },
      ])
    },
  ],
  'the lines of a purchase have their codes in another form': [
    ['onItsWay noAnswer', 'lookedFor isThere'],
    async () => {
      page.close()
      const manager = 'InvPurchaseInManagement'
      const replies = {
        ...purchase.replies(manager),
        'BasParaConfig/GetParasByCodes': [{ paraCode: 'Sys0025', paraValue: '1' }],
        [`${manager}/CreateOrUpdateByApp`]: () => {
          purchase.page.replies[`${manager}/GetListByApp`] = purchase.lines(purchase.sku(1, 5), {
            ...purchase.sku(100, 2),
            productUniqueCode: ['U1', 'U2'],
          })
          return noConnection()
        },
      }
      await purchase.open('purchaseStockIn', { replies })
      events.emit('fastSave', [{ ...row, qty: 2 }])
    },
  ],
  'a new bill turns out to be there, and takes what has been scanned for it since': foundBy(() =>
    events.emit('fastSave', [uncoded]),
  ),
  'a new bill turns out to be there, and takes what has been typed for it since': foundBy(() =>
    events.emit('specSave', { add: [{ ...row, id: 0 }], modify: [], delete: [] } as unknown as AddGoodsAnswer),
  ),
  'only the copy of a request is refused': [
    ['onItsWay refusal', 'lookedFor isThere'],
    async () => {
      answer({
        [update]: refused('单据已被修改'),
        [header]: { ...bill, modifiedTime: '2', modifiedBy: officeUser.userName },
        [lines]: withTrousers,
      })
      await scan([uncoded])
      await page.tap('已经保存')
    },
  ],
  'the month is closed': [
    ['onItsWay refusal', 'lookedFor isMissing', 'refused isSaid'],
    () => {
      answer({ [update]: refused('本月已结账') })
      return type()
    },
  ],
  'goods whose page has closed are sent once more': [
    ['onItsWay refusal', 'lookedFor isMissing', 'refused anotherTry', 'onItsWay done'],
    async () => {
      answer({ [update]: refused('本月已结账') })
      events.emit('specSave', { add: [{ ...row, id: 0 }], modify: [], delete: [] } as unknown as AddGoodsAnswer)
      await vi.waitFor(() => page.find('重试'))
      answer({ [update]: { id: 57 } })
      await page.tap('重试')
    },
  ],
  'a colleague has changed what was typed': [
    ['onItsWay refusal', 'lookedFor colleagueWasFaster', 'overtaken mustBeChecked'],
    async () => {
      answer({ [update]: lockedSince, [header]: byColleague })
      await type()
      await page.tap('确定')
    },
  ],
  'scans go on top of what a colleague has changed': [
    ['onItsWay refusal', 'lookedFor colleagueWasFaster', 'overtaken goesOnTop', 'onItsWay done'],
    () => {
      answer({ [update]: lockedSince, [header]: byColleague })
      return scan([uncoded])
    },
  ],
  'a colleague has done all that there was to do': [
    ['onItsWay refusal', 'lookedFor colleagueWasFaster', 'overtaken nothingLeft'],
    () => {
      answer({ [update]: lockedSince, [header]: byColleague })
      return scan([])
    },
  ],
  'a service without an eye on its lines is asked first': [
    ['onItsWay colleagueWasFaster', 'overtaken mustBeChecked'],
    async () => {
      page.close()
      const manager = 'InvPurchaseInManagement'
      await purchase.open('purchaseStockIn', { replies: purchase.replies(manager) })
      Object.assign(purchase.page.replies, {
        [`${manager}/Get`]: { ...(purchase.page.replies[`${manager}/Get`] as object), modifiedTime: '2' },
      })
      await purchase.page.tap('增加', '保存', '确定')
    },
  ],
}

test.each(Object.entries(cases))(
  'saving a bill goes through the expected states when %s',
  async (_case, [steps, save]) => {
    await open('id=57')
    await save()
    await vi.waitFor(() => expect(walked.now).toEqual(steps))
  },
)

test("a unique code that is already on the bill doesn't stop the others from being saved", async () => {
  const codes = { outIqueBasicDto: [{ id: 1, productUniqueCode: 'U1' }] }
  const there = { ...linesOf([shirt, { ...trousers, outQty: 1, ...codes }]), totalDto: { outQty: 7 } }
  await open('id=57', { [lines]: there })
  type Fields = { uniqueCreatDtoList?: { productUniqueCode: string }[] }
  answer({
    [update]: ({ fields }: { fields: Fields }) =>
      JSON.stringify(fields).includes('U1') ? refused('唯一码 U1 已在单据中') : { id: 57 },
  })
  const closed = vi.fn()
  const stop = events.on('fastSaveEnd', closed)
  await scan([{ ...row, qty: 2 }])
  await vi.waitFor(() => expect(closed).toHaveBeenCalledOnce())
  expect(walked.now).toEqual(['onItsWay refusal', 'lookedFor isMissing', 'refused othersFollow', 'onItsWay done'])
  expect(page.text()).toMatch(/没有重复录入\s*牛仔裤 U1/)
  expect(page.sent(update).at(-1)).toMatchObject({ inoutDtlCreatList: [{ skuId: 200, outQty: 1 }] })
  stop()
})

test.each([
  ['they are all from another device of this user: these go on top, without the code', '没有保存', [3]],
  ['this save is among them, and only its copy was refused', '已经保存', []],
])(
  'the user says after a refusal whether the pieces on the bill are from this save (%s)',
  async (_case, answered, sentAgain) => {
    await open('id=57')
    const cap = { ...uncoded, skuId: 300 }
    const coded = { ...trousers, outQty: 1, outIqueBasicDto: [{ id: 1, productUniqueCode: 'U1' }] }
    answer({
      [update]: ({ fields }: Sent) =>
        JSON.stringify(fields).includes('U1') ? refused('唯一码 U1 已在单据中') : { id: 57 },
      [header]: { ...byColleague, modifiedBy: officeUser.userName },
      [lines]: { ...linesOf([shirt, coded, { ...cap, id: 3, outQty: 5 }]), totalDto: { outQty: 12 } },
    })
    const closed = vi.fn()
    const stop = events.on('fastSaveEnd', closed)
    await scan([
      { ...row, qty: 1, productUniqueCode: ['U1'] },
      { ...cap, qty: 3 },
    ])
    await page.tap(answered)
    await vi.waitFor(() => expect(closed).toHaveBeenCalledOnce())
    const accepted = page.sent(update).filter((fields) => !JSON.stringify(fields).includes('U1'))
    expect(accepted).toMatchObject(sentAgain.map((outQty) => ({ inoutDtlCreatList: [{ skuId: 300, outQty }] })))
    expect(page.text().includes('没有重复录入')).toBe(sentAgain.length > 0)
    stop()
  },
)

test('changes typed after a save without an answer must be checked before they are sent', async () => {
  await open('id=57', { [update]: noConnection() })
  answer({ [header]: noConnection() })
  await page.tap('增加', '保存', '确定', '增加')
  answer({ [header]: bill, [lines]: { ...linesOf([{ ...shirt, outQty: 7 }]), totalDto: { outQty: 7 } } })
  await page.tap('保存')
  expect(walked.now.at(-1)).toBe('lookedFor mustBeChecked')
  expect(document.querySelector('input')!.value).toBe('8')
})

afterAll(() => {
  const { idle: _idle, unanswered: _unanswered, saved: _saved, ...work } = states
  const all = Object.entries(work).flatMap(([state, next]) => Object.keys(next).map((event) => `${state} ${event}`))
  expect([...walked.ever].sort()).toEqual(all.sort())
})
