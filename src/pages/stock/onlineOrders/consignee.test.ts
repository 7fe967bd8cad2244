import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, playBackEnd, type Sent } from '#test/backEnd'
import { canReveal, consigneeFields, listMasks, maskConsignee, noteMasks, reveal } from './consignee'

const order = (platformId: number, isDesen = true, transCode = 'T1;T2') => ({
  platformId,
  isDesen,
  transCode,
  shopId: 4,
  consignee: '名',
  consigneeMobile: '号',
  completeAddress: '址',
})
const shown = (row: ReturnType<typeof order>) => consigneeFields.map((field) => row[field]).join(' ')
afterEach(() => vi.unstubAllGlobals())

test.each([
  ['an order of the retailer’s own', order(4, true, ''), '名 号 址', '名 号 址', ''],
  ['platform 4', order(4), '****** 号 ******', '****** 号 ******', 'consignee consigneeMobile completeAddress'],
  ['platform 4, whose data may be seen', order(4, false), '****** 号 ******', '名 号 址', ''],
  ['platform 27', order(27), '名 号 址', '****** ****** ******', ''],
  [
    'platform 2, which hides them itself',
    order(2),
    '名 号 址',
    '名 号 址',
    'consignee consigneeMobile completeAddress',
  ],
])(
  'the list and the order hide and reveal the right consignee fields of %s',
  (_case, row, inList, inNote, revealed) => {
    expect(maskConsignee([row], listMasks).map(shown)).toEqual([inList])
    const [note] = maskConsignee([row], noteMasks)
    expect([shown(note), consigneeFields.filter((field) => canReveal(note, field)).join(' ')]).toEqual([
      inNote,
      revealed,
    ])
  },
)

test("a platform's own masks are requested once per page, and fields without one stay hidden", async () => {
  const { requests } = playBackEnd({
    'OmsSoManagement/DouyinBatchSensitive': ({ fields }: Sent) => ({
      douYinOrderinfoInputDto: (fields.douYinOrderinfoInputDto as { orderId: string }[])
        .filter(({ orderId }) => orderId === 'A')
        .map(({ orderId }) => ({ orderId, receiverName: '张**', receiverMobile: '136*', receiverAddress: '湖*' })),
    }),
  })
  const rows = maskConsignee(
    [order(80, true, 'A;1'), order(79, true, 'B'), order(80, true, 'A;2'), order(80, false)],
    listMasks,
  )
  expect(rows.map(shown)).toEqual(['  ', '  ', '  ', '名 号 址'])
  await vi.waitFor(() =>
    expect(rows.map(shown)).toEqual(['张** 136* 湖*', '****** ****** ******', '张** 136* 湖*', '名 号 址']),
  )
  expect(requests.map(({ fields }) => fields)).toEqual([
    {
      douYinOrderinfoInputDto: ['A', 'B'].map((orderId) => ({
        orderId,
        receiverName: '名',
        receiverMobile: '号',
        receiverAddress: '址',
      })),
      shopId: 4,
      isSensitive: true,
    },
  ])
})

test("a consignee field can be revealed only once, and stays hidden if the platform doesn't answer", async () => {
  const backEnd = playBackEnd({
    'OmsSoManagement/ReceiverMobileDecrypt': '13600001111',
    'OmsSoManagement/ReceiverAddressDecrypt': noConnection(),
  })
  const [note] = maskConsignee([order(4)], noteMasks)
  await Promise.all([reveal(note, 'consigneeMobile'), reveal(note, 'completeAddress')])
  expect(backEnd.sent('OmsSoManagement/ReceiverMobileDecrypt')).toEqual([{ transCode: 'T1' }])
  expect([shown(note), canReveal(note, 'consigneeMobile'), canReveal(note, 'completeAddress')]).toEqual([
    '****** 13600001111 ******',
    false,
    true,
  ])
})
