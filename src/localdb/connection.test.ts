import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Disk, openWindow } from '#test/localDatabase'

beforeEach(() => void vi.resetModules())
afterEach(() => void delete window.nativeShell)

test('a device without SQLite says so in plain words, and only when offline data is needed', async () => {
  const { checkDbByVersion, insertSql } = await import('./index')
  await checkDbByVersion()
  await expect(insertSql('brand', { id: 1 })).rejects.toThrow('此设备不支持离线数据')
})

test('the SQLite of a native shell is preferred, and its errors are translated', async () => {
  const shell = openWindow(new Disk())
  const run: typeof shell.run = (...args) =>
    shell
      .run(...args)
      .catch((error) => Promise.reject({ code: 13, message: `${error.details}; database or disk is full` }))
  window.nativeShell = { plugins: { SQLite: { ...shell, run } } }
  const { insertSql, selectInformation, selectSQL } = await import('./index')
  await insertSql('brand', { id: 1, groupId: 1 })
  expect(await selectInformation('brand')).toMatchObject([{ id: 1 }])
  await expect(selectSQL('SELECT nothing')).rejects.toMatchObject({
    code: 'full',
    message: '设备存储空间不足，数据未保存，请清理空间后重试',
  })
})
