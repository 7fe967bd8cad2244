import { expect, test } from 'vitest'
import { dialogOf, offered, type Operation } from './operations'

const t = (_key: string, text: string) => text

test.each<[held: number[], Operation, string, object]>([
  [[12, 2], 2, '机器人返回房务柜台，人工前往取物', { fromWarehouse: 2 }],
  [[34], 2, '机器人返回待命点', { sends: 34 }],
  [[33], 2, '请前往机器人现场排除异常', { sends: 33 }],
  [[32], 2, '是否确定人工配送?', { sends: 32 }],
  [[2], 2, '改到仓库发货', { fromWarehouse: 2 }],
  [[41, 5], 7, '请前往机器人现场排除异常', { sends: 41 }],
  [[8, 6], 7, '机器人返回房务柜台，人工前往取物', { sends: 6 }],
  [[7], 7, '机器人返回待命点', { sends: 7 }],
  [[11, 42], 1, '请前往机器人现场排除异常', { sends: 42 }],
  [[11], 1, '确定取消订单?', { sends: 11 }],
  [[4], 5, '改到仓库发货', { fromWarehouse: 4 }],
  [[13], 4, '请耐心等待，系统会尽快分派机器人', { sends: 13 }],
  [[22], 6, '继续等待15分钟', { sends: 22 }],
])('an order with the buttons %j asks before operation %i: "%s"', (held, operation, text, follows) => {
  expect(dialogOf(operation, held, 15, t)).toMatchObject({ text, ...follows })
  expect(offered(held).map(({ value }) => value)).toContain(operation)
})
