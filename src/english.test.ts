import { readdirSync, readFileSync } from 'node:fs'
import { afterEach, expect, test, vi } from 'vitest'
import { GET_LANGUAGE_BY_URL, setAppLanguage, useTexts } from '@/api'
import { setData } from '@/store'
import { openPage } from '#test/openPage'
import './english'
import './pages/guider/home/ResetPasswordPage.vue'
import './pages/stock/settings/SettingPage.vue'
import './pages/stock/statistics/StatisticsPage.vue'
import './pages/stock/toDoList/ToDoListPage.vue'
import './print/PrintSettings.vue'

const folder = 'server/sandbox/english/'
const pack = Object.assign({}, ...readdirSync(folder).map((name) => JSON.parse(readFileSync(folder + name, 'utf8'))))

let page: Awaited<ReturnType<typeof openPage>>
afterEach(async () => {
  setAppLanguage('zh-Hans')
  await page.close()
})

test.each([
  ['inv/toDoList/toDoList', 'To do'],
  ['inv/statistics/statistics', 'Statistics'],
  ['inv/setting/setting', 'Settings'],
  ['printSetting/printSetting', 'Sales receipts'],
  ['guider/resetPassword/resetPassword', 'New password'],
])('the open page %s changes wholly to English with the user’s language, its title too', async (route, text) => {
  page = await openPage(`pages/${route}`, {
    replies: {
      'Language/GetLanguageTextsOfModule': pack,
      'SdPosConfig/getInfo': { items: [{ id: 5, printerType: 4, posIp: '10.0.0.5' }] },
    },
  })
  setAppLanguage('en')
  await vi.waitFor(() => page.find(text))
  await vi.waitFor(() => expect(page.text()).not.toMatch(/\p{Script=Han}/u))
})

test('a user who reads neither Chinese nor English sees the chain’s texts, or else English ones', async () => {
  page = await openPage('pages/guider/resetPassword/resetPassword', {
    replies: { 'Language/GetLanguageTextsOfModule': { passwordsDiffer: 'von der Kette', Save: 'Sichern' } },
  })
  const t = useTexts('ShopTools')
  setAppLanguage('de')
  await vi.waitFor(() => expect(t('Save', '保存')).toBe('Sichern'))
  await vi.waitFor(() => expect(t('passwordsDiffer', '两次输入的密码不一致')).toMatch(/^The/))
  setAppLanguage('zh-Hant')
  expect(t('notInAnyPack', '两次输入的密码不一致')).toBe('两次输入的密码不一致')
})

test('English texts that were loaded before are shown at once, while they are loaded again', async () => {
  page = await openPage('pages/inv/statistics/statistics', {
    replies: { 'Language/GetLanguageTextsOfModule': { hello: 'Hello' } },
  })
  setAppLanguage('en')
  await GET_LANGUAGE_BY_URL('reports')
  // The texts are loaded again, as after a reload, and the response takes its time.
  setData({ key: 'reportsLanguage', value: undefined })
  page.replies['Language/GetLanguageTextsOfModule'] = () => new Promise(() => {})
  void GET_LANGUAGE_BY_URL('reports')
  expect(useTexts('reports')('hello', '你好')).toBe('Hello')
})
