import { expect, test, vi } from 'vitest'
import { openPage } from '#test/openPage'
import { openFile } from './openFile'

test('an archive is downloaded unchanged, under its own name', async () => {
  const address = 'https://oss.test/files/7?Signature=a%2Bb'
  const page = await openPage('pages/userXieyi/userXieyi', {
    replies: { 'FileTransfer/GetSignedUrl': { previewUrl: address }, 'files/7': 'PK' },
  })
  const saved: [name: string, content: string][] = []
  const contents: Blob[] = []
  vi.spyOn(URL, 'createObjectURL').mockImplementation((content) => (contents.push(content as Blob), 'blob:1'))
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    saved.push([this.download, this.href])
  })
  const opened = openFile({ fileName: '../plans.zip', fileUrl: '7' })
  await page.settle()
  await page.tap('确定')
  await opened
  expect(saved).toEqual([['plans.zip', 'blob:1']])
  expect(await contents[0].text()).toContain('PK')
  expect(page.requests.at(-1)!.url.href).toBe(address)
  vi.restoreAllMocks()
  page.close()
})
