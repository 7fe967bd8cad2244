import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, refused, type Replies } from '#test/openPage'
import { storage as device } from '#test/storage'
import './SupplierPage.vue'

const stored = {
  id: 7,
  ouId: 3,
  ouId_OuName: '示范零售',
  contactCode: 'GY7',
  contactName: '柯桥纺织',
  contactFullName: '柯桥纺织',
  contactWorkPropertyId: [2],
  contactWorkPropertyIdTValue: '成品',
  opAreaId: 11,
  opAreaId_AreaName: '华东',
  priceMode: 21,
  taxComputationMode: 0,
  status: 1,
  phone: '1',
}
const file = { id: 5, fileName: '合同.pdf', fileUrl: 'files/1', contactId: 7 }
const details = {
  basContactAttachmentDtos: [file],
  contactProperty: [{ id: 40, propertyId: 91, propertyValueCode: 'V1', propertyValueName: 'A 级' }],
  contactAddresses_ChildTable: [{ id: 8 }],
}
const usual: Replies = {
  'PropertyManagement/GetPropertyByType': [
    { id: 91, propertyCode: 'Grade', propertyName: '资质等级', controlType: 1, required: true },
  ],
  'ContactSupplierManagement/Get': stored,
  'ContactSupplierManagement/GetContactDetail': details,
  'ContactSupplierManagement/GetAllSupplier': { items: [] },
  'ContactSupplierManagement/Update': { id: 7 },
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (query = '', replies: Replies = {}, storage = {}) =>
  (page = await openPage(`pages/BasicData/BasicMoudle/supplierData/supplierDataDetail${query}`, {
    storage,
    replies: { ...usual, ...replies },
  }))
const sent = (method: string) => page.sent(`ContactSupplierManagement/${method}`)
afterEach(() => page.close())

test('saving a supplier keeps what a colleague has changed, and lists that the page never shows', async () => {
  await open('?id=7')
  await page.type('供应商名称', '柯桥新纺织')
  page.replies['ContactSupplierManagement/Get'] = { ...stored, phone: '2', contactFullName: '柯桥纺织有限公司' }
  await page.tap('保存')
  expect(sent('Update')).toMatchObject([
    {
      contactName: '柯桥新纺织',
      phone: '2',
      contactFullName: '柯桥纺织有限公司',
      contactAttachments: [file],
      contactAddress_ChildTable: [{ id: 8 }],
      contactProperty: [{ id: 40, propertyId: 91, propertyValueCode: 'V1', contactId: 7 }],
    },
  ])
  expect(page.text()).toContain('保存成功')
})

test.each([
  ['PropertyManagement/GetPropertyByType', noConnection()],
  ['ContactSupplierManagement/GetContactDetail', refused('服务忙')],
])('a supplier without its %s isn’t shown, so it can’t be saved without it', async (part, answer) => {
  await open('?id=7', { [part]: answer })
  expect(page.text()).not.toContain('保存')
  page.replies[part] = usual[part]
  await page.tap('重试')
  expect(page.text()).toContain('A 级')
})

test.each([[details.contactProperty], [null]])(
  'a user who may not load properties can change the rest, and the properties stay: %o',
  async (contactProperty) => {
    await open('?id=7', {
      'PropertyManagement/GetPropertyByType': refused('没有权限'),
      'ContactSupplierManagement/GetContactDetail': { ...details, contactProperty },
    })
    await page.type('供应商名称', '柯桥新纺织')
    await page.tap('保存')
    expect(sent('Update')).toMatchObject([{ contactName: '柯桥新纺织', contactProperty: contactProperty ?? [] }])
  },
)

test('each fault is shown at its field until that is changed, and nothing is sent', async () => {
  await open()
  await page.type('供应商名称', '新苏')
  // A code that consists of blanks counts as missing.
  await page.type('供应商编码', '  ')
  await page.tap('保存')
  const faults = () => [...document.querySelectorAll('.row-fault')].map((fault) => fault.textContent)
  expect(faults()).toEqual(['编码必填！', '供应商全称必填！', '供应商性质必填！', '必填'])
  await page.type('供应商编码', 'GY9')
  expect(faults()).toHaveLength(3)
  expect(sent('Create')).toEqual([])
})

test('a supplier without payment terms can be saved, though the field is marked as required', async () => {
  await open('?id=7')
  expect(page.find('付款条件').closest('.cell')!.textContent).toContain('*')
  await page.type('供应商名称', '柯桥新纺织')
  await page.tap('保存')
  expect(sent('Update')).toHaveLength(1)
})

test('a new supplier that was saved without an answer is looked up before it is sent again', async () => {
  await open('', {
    'PropertyManagement/GetPropertyByType': [],
    'ContactSupplierManagement/Create': noConnection(),
    'DataDictionary/GetDictItem': [{ itemValue: 2, itemName: '成品' }],
  })
  for (const [field, value] of [
    ['供应商编码', 'GY7'],
    ['供应商名称', '柯桥纺织'],
    ['供应商全称', '柯桥纺织'],
  ])
    await page.type(field, value)
  await page.tap('供应商性质', '成品', '保存（1）')
  await page.tap('保存')
  await vi.waitFor(() => expect(page.text()).toContain('资料可能已经保存'))
  page.replies['ContactSupplierManagement/GetAllSupplier'] = { items: [stored] }
  await page.type('供应商全称', '柯桥纺织有限公司')
  await page.tap('保存')
  expect(sent('Create')).toHaveLength(1)
  expect(sent('Update')).toMatchObject([{ id: 7, contactFullName: '柯桥纺织有限公司' }])
})

test('a change saved without an answer can be undone, and a colleague’s change still stays', async () => {
  await open('?id=7', {
    'PropertyManagement/GetPropertyByType': [],
    'ContactSupplierManagement/Update': noConnection(),
  })
  page.replies['ContactSupplierManagement/Get'] = { ...stored, phone: '2' }
  await page.type('供应商名称', '柯桥新纺织')
  await page.tap('保存')
  await vi.waitFor(() => expect(page.text()).toContain('资料可能已经保存'))
  page.replies['ContactSupplierManagement/Get'] = { ...stored, phone: '2', contactName: '柯桥新纺织' }
  await page.type('供应商名称', '柯桥纺织')
  await page.tap('保存')
  expect(sent('Update').map(({ contactName, phone }) => [contactName, phone])).toEqual([
    ['柯桥新纺织', '2'],
    ['柯桥纺织', '2'],
  ])
})

test('a contract is uploaded unchanged, and a failed upload blocks the save until it is repeated', async () => {
  await open('?id=7', { 'FileTransfer/Upload': noConnection() })
  function add(file: File) {
    const input = document.querySelector<HTMLInputElement>('.files-row input[type=file]')!
    Object.defineProperty(input, 'files', { value: [file], configurable: true })
    input.dispatchEvent(new Event('change'))
  }
  add(new File(['program'], '安装.exe'))
  await vi.waitFor(() => expect(page.text()).toContain('附件类型请上传'))
  const film = new File([], '开业.mp4')
  Object.defineProperty(film, 'size', { value: 51 * 1024 ** 2 })
  add(film)
  await vi.waitFor(() => expect(page.text()).toContain('上传文件大小不超过50M'))
  expect(page.sent('FileTransfer/Upload')).toEqual([])
  add(new File(['drawing'], '图纸.pdf'))
  await vi.waitFor(() => expect(page.text()).toContain('图纸.pdf上传失败'))
  await page.type('供应商名称', '柯桥新纺织')
  await page.tap('保存')
  expect(page.text()).toContain('还有文件没有上传')
  expect(sent('Update')).toEqual([])

  page.replies['FileTransfer/Upload'] = [{ isSuccess: true, sourceFileName: '图纸.pdf', fileKey: 'files/2' }]
  await page.tap('重试')
  const form = page.requests.filter(({ name }) => name === 'FileTransfer/Upload').at(-1)!.body as FormData
  expect(await (form.get('files') as File).text()).toBe('drawing')
  await page.tap('保存')
  expect(sent('Update')).toMatchObject([
    { contactAttachments: [file, { id: 0, fileName: '图纸.pdf', fileUrl: 'files/2', contactId: 7 }] },
  ])
})

test('a new supplier restored after a reload says so, and can be begun anew', async () => {
  const replies = { 'PropertyManagement/GetPropertyByType': [], 'DataDictionary/GetDictItem': [] }
  await open('', replies)
  await page.type('供应商名称', '柯桥纺织')
  const left = device.left()
  page.close()
  await open('', replies, left)
  const name = () => (page.find('供应商名称') as HTMLInputElement).value
  expect(name()).toBe('柯桥纺织')
  await page.tap('重新开始', '重新开始')
  await vi.waitFor(() => expect(name()).toBe(''))
  expect(document.body.textContent).not.toContain('上次填写')
})
