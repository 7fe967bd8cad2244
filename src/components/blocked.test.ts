import { expect, test } from 'vitest'
import { ServerError } from '@/api'
import { blockedBy } from './blocked'

test.each([
  ['您没有这个首页的权限', 'lock'],
  ['您不能查看该店铺', 'lock'],
  ['您不是该店铺的店长', 'lock'],
  ['没有找到该会员', 'empty'],
  ['单据已被处理或删除', 'empty'],
  ['记录已删除', 'empty'],
  ['系统繁忙', undefined],
])('the message "%s" decides whether the user is offered another try', (words, icon) =>
  expect(blockedBy(new ServerError(words), (_key, text) => text)?.icon).toBe(icon),
)
