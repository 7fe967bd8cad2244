import { readdirSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { service } from '../../service'

const folder = fileURLToPath(new URL('../../english/', import.meta.url))

/**
 * One language pack for all modules, with the texts that every chain keeps in its own pack. The English of all other
 * texts is in the app.
 */
const english = (): Record<string, string> =>
  Object.assign({}, ...readdirSync(folder).map((name) => JSON.parse(readFileSync(folder + name, 'utf8')) as object))

/** Texts that the simplified Chinese pack changes; the app's other texts are used as they are. */
const simplified: Record<string, Record<string, string>> = {
  SmartVendingMachineAPP: {
    ChooseDestination: '请选择目的地',
    ConfirmSelection: '确认选择',
    CreateSuccess: '创建成功',
    CreatedDate: '创建日期',
    DeliveryRobot: '送餐机器人',
    DoubleWarehouse: '双舱',
    FieldSelection: '场域选择',
    PickUpPoint: '取物点',
    PickupPointDifferentDestination: '取物点和目的地不能相同',
    PleaseSelectField: '请选择场域',
    SelectPickupPoint: '请选择取物点',
    SingleSilo: '单舱',
    cabinPassword: '舱门密码',
    cabinType: '舱型',
    emergency: '紧急',
    preferred: '优先',
    priority: '优先级',
  },
}

/** The demo retailer has no texts in these languages, so devices that use them show English. */
const withoutTexts =
  'de-DE,de-AT,de-CH,fr-FR,fr-CA,es-ES,es-MX,es-419,it-IT,pt-BR,pt-PT,nl-NL,da-DK,sv-SE,nb-NO,fi-FI,pl-PL,cs-CZ,hu-HU,ro-RO,' +
  'ru-RU,uk-UA,el-GR,tr-TR,ar-SA,he-IL,hi-IN,th-TH,vi-VN,id-ID,ja-JP,ko-KR'
const names = [
  { name: 'zh-Hans', displayName: '简体中文' },
  { name: 'en', displayName: 'English', languageNameApp: `en,${withoutTexts}` },
]

export default service(
  'everybody',
  {
    GetLanguages: ({ user }) => ({ items: names, defaultLanguageName: user?.language ?? 'zh-Hans' }),
    SetDefaultLanguage({ input, user }) {
      user.language = input.name
    },
    GetLanguageTextsOfModule({ input }) {
      if (input.languageName === 'en') return english()
      return (input.languageName === 'zh-Hans' && simplified[input.url]) || {}
    },
  },
  { openMethods: ['GetLanguages', 'GetLanguageTextsOfModule'] },
)
