import { expect, test } from 'vitest'
import { noConnection, openPage } from '#test/openPage'
import { storage } from '#test/storage'
import './ShopApplicationPage.vue'

test("a customer whose record fails to load isn't chosen, so the shop gets no wrong phone number", async () => {
  const details = 'ContactCustomerManagement/GetContactDetail'
  const page = await openPage('pages/StoreTerminal/PropsAndMaterials/applicationOpen/applicationOpenDetail?id=0', {
    replies: { [details]: { contact_MainTable: { phone: '0571-1' } } },
  })
  const choose = async (key: number, name: string) => {
    storage.set('selectResult', { key: 'customerId', data: { key, name } })
    await page.stack.open('pages/scanTest/scanTest')
    await page.stack.back()
    await page.settle()
  }
  await choose(501, '晨光')
  page.replies[details] = noConnection()
  await choose(502, '解放路店业主')
  expect(page.text()).toContain('晨光')
  expect(page.text()).not.toContain('解放路店业主')
  // A customer without a record yet is no error.
  page.replies[details] = null
  await choose(502, '解放路店业主')
  expect(page.text()).toContain('解放路店业主')
  page.close()
})
