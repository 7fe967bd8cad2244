import { beforeEach, expect, test } from 'vitest'
import { storage } from '@/platform'
import { LineWriter } from '@/stocktaking'
import { useLocalDatabase, type Disk } from '#test/localDatabase'
import { storage as device } from '#test/storage'
import { run } from './connection'
import { insertSql, selectInformation } from './SQlite'
import { createTable } from './statements'

let disk: Disk
beforeEach(() => {
  device.clear()
  storage.belongTo('')
  ;({ disk } = useLocalDatabase())
  return () => storage.belongTo('')
})

const line = (groupId: number, skuId: number, billCode = 'PD1') => ({
  billCode,
  locationCode: '',
  batchNo: '',
  skuId,
  firstQty: 3,
  groupId,
})
const counted = async () =>
  (await selectInformation('stocktakingDetail')).map(({ billCode, skuId }) => `${billCode}/${skuId}`)

test('two groups that count orders with the same number find only their own pieces', async () => {
  storage.belongTo('', '1')
  await insertSql('stocktakingDetail', line(1, 7))
  const writer = new LineWriter({ place: () => ({ billCode: 'PD1', groupId: 1 }) })
  writer.touch({ skuId: 8, firstQty: 1 })
  storage.belongTo('2')
  expect(await counted()).toEqual([])
  // Changes that the first group's page still had to write are stored in its own file.
  await writer.flush()
  expect(await counted()).toEqual([])
  storage.belongTo('', '1')
  expect(await counted()).toEqual(['PD1/7', 'PD1/8'])
})

test.each([
  ['the group they are kept with', '', '1'],
  ['the other one', '2', '2'],
])(
  'counts in a common file move to the group they name, whichever group signs in first: %s',
  async (_who, owner, name) => {
    const tables = ['stocktaking', 'stocktakingDetail', 'stocktakingSubmitRecord'] as const
    await run(tables.flatMap(createTable))
    await insertSql('stocktaking', [
      { billCode: 'PD1', groupId: 1 },
      { billCode: 'PD2', groupId: 2 },
    ])
    await insertSql('stocktakingDetail', [line(1, 7), line(2, 8), line(2, 9, 'PD2')])
    await insertSql('stocktakingSubmitRecord', [{ billCode: 'PD1' }, { billCode: 'PD2' }])

    // On a full device the counts stay where they are, and nobody can count there.
    storage.belongTo(owner, name)
    disk.limit = 0
    await expect(counted()).rejects.toMatchObject({ code: 'full' })
    disk.limit = Infinity
    await counted()

    storage.belongTo('2')
    expect(await counted()).toEqual(['PD1/8', 'PD2/9'])
    expect(await selectInformation('stocktaking')).toMatchObject([{ billCode: 'PD2' }])
    expect(await selectInformation('stocktakingSubmitRecord')).toEqual([{ billCode: 'PD2' }])
    storage.belongTo('', '1')
    expect(await counted()).toEqual(['PD1/7'])
    expect(await selectInformation('stocktakingSubmitRecord')).toEqual([{ billCode: 'PD1' }])
  },
)
