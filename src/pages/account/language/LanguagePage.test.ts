import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getSystemLanguages, initialLanguage, useTexts } from '@/api'
import { device } from '@/platform'
import { setData, state } from '@/store'
import { noConnection, officeUser, openPage, refused, type Replies } from '#test/openPage'
import { storage } from '#test/storage'

const languages = {
  items: [
    { name: 'zh-Hans', displayName: '简体中文', languageName: 'zh-Hans', languageNameApp: 'zh-CN' },
    { name: 'en', displayName: 'English', languageName: 'en', languageNameApp: 'en-US,en-GB' },
  ],
  defaultLanguageName: 'zh-Hans',
}

let page: Awaited<ReturnType<typeof openPage>>
beforeEach(() => setData({ key: 'appLanguage', value: 'zh-Hans' }))
afterEach(() => page.close())

async function open(replies: Replies = {}) {
  page = await openPage('pages/Buyer/person/person', {
    replies: {
      'OuManagement/GetWithCurrentUser': officeUser,
      'Language/GetLanguages': languages,
      'Language/SetDefaultLanguage': null,
      ...replies,
    },
  })
  await page.tap('多语言')
  await vi.waitFor(() => page.find('保存'))
  page.requests.length = 0
}
const packs = () => page.sent('Language/GetLanguageTextsOfModule')

test('the language page closes at once, and the texts change once the choice is accepted', async () => {
  let accept = () => {}
  await open({ 'Language/SetDefaultLanguage': () => new Promise<void>((resolve) => (accept = resolve)) })
  expect(page.find('简体中文').getAttribute('aria-checked')).toBe('true')
  await page.tap('English', '保存')
  expect(page.stack.top?.route).toBe('pages/Buyer/person/person')
  expect([storage.get('languageSelectKey'), state.appLanguage, packs()]).toEqual(['en', 'zh-Hans', []])

  accept()
  await vi.waitFor(() => expect(storage.get('appLanguage')).toBe('en'))
  const first = ['HomePageAPP', 'BasicDataAPP', 'soldOrderApp', 'SmartVendingMachineAPP', 'ShopTools']
  expect(packs().slice(0, 5)).toEqual(first.map((url) => ({ url, languageName: 'en' })))
})

test('the language that was chosen last counts, however late an earlier choice is accepted', async () => {
  let accept = () => {}
  await open({ 'Language/SetDefaultLanguage': () => new Promise<void>((resolve) => (accept = resolve)) })
  await page.tap('English', '保存')
  page.replies['Language/SetDefaultLanguage'] = null
  await page.tap('多语言')
  await vi.waitFor(() => page.find('保存'))
  await page.tap('简体中文', '保存')
  accept()
  await page.settle()
  expect([state.appLanguage, storage.get('appLanguage')]).toEqual(['zh-Hans', 'zh-Hans'])
})

test('a language that the back end refuses changes no text', async () => {
  await open({ 'Language/SetDefaultLanguage': refused('语言已停用') })
  await page.tap('English', '保存')
  expect(page.text()).toContain('语言已停用')
  expect([storage.get('languageSelectKey'), state.appLanguage, packs()]).toEqual(['en', 'zh-Hans', []])
})

test('a language saved without an answer is applied at once or when the page is opened again', async () => {
  const taken = { ...languages, defaultLanguageName: 'en' }
  await open({ 'Language/SetDefaultLanguage': noConnection() })
  page.replies['Language/GetLanguages'] = noConnection()
  await page.tap('English', '保存')
  await page.settle()
  expect(state.appLanguage).toBe('zh-Hans')
  page.replies['Language/GetLanguages'] = taken
  await page.tap('多语言')
  await vi.waitFor(() => expect(state.appLanguage).toBe('en'))

  setData({ key: 'appLanguage', value: 'zh-Hans' })
  await page.tap('保存')
  await vi.waitFor(() => expect(state.appLanguage).toBe('en'))
})

test('following the system saves the chain’s language that covers the device’s', async () => {
  vi.spyOn(device, 'language', 'get').mockReturnValue('en-US')
  await open()
  await page.tap('跟随系统', '保存')
  await vi.waitFor(() => expect(state.appLanguage).toBe('en-US'))
  expect(page.sent('Language/SetDefaultLanguage')).toEqual([{ name: 'en' }])
  expect(packs()[0]).toEqual({ url: 'HomePageAPP', languageName: 'en' })
})

test('the app starts in the device’s language if the user follows it, else in the chosen one', () => {
  storage.remove('systemLanguages')
  storage.set('appLanguage', 'zh-Hans')
  for (const [languageSelectKey, language] of [
    ['defaultSystem', 'en-US'],
    ['zh-Hans', 'zh-Hans'],
  ]) {
    storage.set('languageSelectKey', languageSelectKey)
    vi.spyOn(device, 'language', 'get').mockReturnValue('en-US')
    expect(initialLanguage()).toBe(language)
  }
})

test('texts are requested again if they failed to load, or if their language has another name', async () => {
  await open({ 'Language/GetLanguageTextsOfModule': refused('忙') })
  storage.remove('systemLanguages')
  setData({ key: 'appLanguage', value: 'fr-FR' })
  useTexts('HomePageAPP')
  await page.settle()
  page.replies['Language/GetLanguageTextsOfModule'] = {}
  useTexts('HomePageAPP')
  await page.settle()
  page.replies['Language/GetLanguages'] = { items: [{ name: 'fr', displayName: 'Français' }] }
  await getSystemLanguages()
  await page.settle()
  expect(packs().map(({ languageName }) => languageName)).toEqual(['fr-FR', 'fr-FR', 'fr'])
})
