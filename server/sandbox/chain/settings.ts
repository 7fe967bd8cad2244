import { isHeadOffice } from '../engine/ownership'
import { shopsAsked } from '../book/requestedShops'
import { mustHave } from '../engine/rights'
import { Plain, refuse, type Fields, type Method, type Request } from '../service'
import type { World } from '../world'

/*
 * The settings of the shops. Each consists of a few parameters with their widgets, rules and scripts, by which a field
 * changes others. Two scripts test the app: one tries to leave its form, and one never ends.
 */

interface Parameter {
  paraId: number
  paraName: string
  widget: 'ComboBox' | 'checkBox' | 'comboCheckBox' | 'textEditor'
  options?: string[]
  rule?: { pattern: string; errorMessage: string }
  listener?: { event: string; content: string }[]
}

const days = { pattern: '^(\\d{1,3}|不限|)$', errorMessage: '请填写 0 到 999 天，或“不限”' }
const settings: { id: number; paraTypeId: 2 | 3; paraName: string; remark: string; parameters: Parameter[] }[] = [
  {
    id: 1,
    paraTypeId: 3,
    paraName: '退货规则',
    remark: '',
    parameters: [
      {
        paraId: 11,
        paraName: '退货方式',
        widget: 'ComboBox',
        options: ['七天无理由', '三十天换新', '不限期限'],
        listener: [
          {
            event: 'statechange',
            content:
              "const terms = { 七天无理由: '7', 三十天换新: '30', 不限期限: '不限' }\nthat.form.para12 = terms[that.form[name]]",
          },
        ],
      },
      {
        paraId: 12,
        paraName: '退货天数',
        widget: 'textEditor',
        rule: days,
        listener: [
          {
            event: 'afterinit',
            content:
              'const way = that.modalItem.basParaConfigs.find((one) => one.paraId === 11)\nif (way) item.payload.rules[0].errorMessage = `${way.showValue}：请填写 0 到 999 天，或“不限”`',
          },
        ],
      },
      { paraId: 13, paraName: '需要小票', widget: 'checkBox', options: ['是', '否'] },
    ],
  },
  {
    id: 2,
    paraTypeId: 3,
    paraName: '小票内容',
    remark: '',
    parameters: [
      { paraId: 21, paraName: '打印内容', widget: 'comboCheckBox', options: ['店铺电话', '会员积分', '公众号二维码'] },
      {
        paraId: 22,
        paraName: '抬头',
        widget: 'textEditor',
        listener: [{ event: 'stopedit', content: 'that.constructor.constructor(\'document.title = "hacked"\')()' }],
      },
    ],
  },
  {
    id: 3,
    paraTypeId: 2,
    paraName: '会员积分有效期',
    remark: '修改后对新产生的积分生效。',
    parameters: [
      {
        paraId: 31,
        paraName: '有效期',
        widget: 'ComboBox',
        options: ['一年', '两年', '永久'],
        listener: [{ event: 'statechange', content: 'while (true) {}' }],
      },
      { paraId: 32, paraName: '到期前提醒天数', widget: 'textEditor', rule: days },
    ],
  },
]

interface Stored {
  paraValue: string
  showValue: string
  /** When the value was saved, for fields with several values. */
  savedAt?: number
}
/** Ticked values are sent one by one, at the same time. Those that arrive within this many ms belong together. */
const togetherMs = 1000
const values = (world: World) =>
  world.keep(
    'chainSettings',
    () =>
      new Map<string, Stored>([
        ['shop11/11', { paraValue: '1', showValue: '七天无理由' }],
        ['shop11/12', { paraValue: '7', showValue: '7' }],
        ['ou3/31', { paraValue: '1', showValue: '一年' }],
      ]),
  )
const changes = (world: World) => world.keep('chainSettingChanges', () => [] as (Fields & { paraId: number })[])
/** The values of a shop are the same for all organisations above it. */
const keyOf = (ouId: unknown, shopId: unknown, paraId: number) =>
  `${shopId ? `shop${String(shopId)}` : `ou${String(ouId)}`}/${paraId}`
const success = (data: unknown) => new Plain({ code: 200, message: '', data })
const settingOf = (id: unknown) => settings.find((setting) => setting.id === Number(id)) ?? refuse('参数不存在')
const valuesOfPlace = ({ world, input }: Request, parameters: Parameter[], shopId?: number) =>
  parameters.flatMap(({ paraId, paraName }) => {
    const value = values(world).get(keyOf(input.ouId, shopId, paraId))
    return value ? [{ paraId, paraName, paraValue: value.paraValue, showValue: value.showValue }] : []
  })

/** Store users have their own shops, other users those that their reports include. */
const ownShops = (request: Request) =>
  request.user.platformType === 2
    ? request.world.shops.filter(({ id }) => request.user.shopIds.includes(id))
    : shopsAsked({ ...request, input: { ...request.input, ouIdList: [request.input.ouId] } })

export const settingCalls = {
  list: (() => success(settings.map(({ parameters: _parameters, ...setting }) => setting))) satisfies Method,
  parameters: (({ input }) =>
    success(
      settingOf(input.id).parameters.map(({ paraId, paraName, widget, options = [], rule, listener = [] }) => ({
        paraId,
        parameter: { paraId, paraCode: `QS${paraId}`, paraName },
        access: 'prod/basicdata',
        url: '/api/services/app/QuickSettings/Save',
        method: 'post',
        batchUrl: '/api/services/app/QuickSettings/BatchSave',
        batchMethod: 'put',
        payload: {
          widget,
          widgetName: `para${paraId}`,
          para: options.map((showValue, index) => ({ showValue, paraValue: index + 1 })),
          listener,
          rules: rule ? [rule] : [],
          invisible: !!rule,
        },
      })),
    )) satisfies Method,
  ofShops: ((request) => {
    const { parameters } = settingOf(request.input.paraSettingsId)
    return success({
      baseShopConfigs: ownShops(request).map(({ id, shopName }) => ({
        shopId: id,
        shopName,
        basParaConfigs: valuesOfPlace(request, parameters, id).map(({ paraName: _name, ...value }) => value),
      })),
      basParaSettings: parameters.map(({ paraId, paraName }, seq) => ({ paraId, paraName, seq })),
    })
  }) satisfies Method,
  ofOrganisation: ((request) =>
    success(valuesOfPlace(request, settingOf(request.input.paraSettingsId).parameters))) satisfies Method,
  changes: (({ input, world }) => {
    const ids = settingOf(input.paraSettingsId).parameters.map(({ paraId }) => paraId)
    return success(
      changes(world)
        .filter(({ paraId }) => ids.includes(paraId))
        .reverse(),
    )
  }) satisfies Method,
}

/** Saves one value of the organisation or of a shop. */
export function saveSetting(request: Request, input: Fields) {
  const { user, world } = request
  mustHave(user, 'quickSettings', 'Update')
  const { rule, paraName, widget } =
    settings.flatMap(({ parameters }) => parameters).find(({ paraId }) => paraId === Number(input.paraId)) ??
    refuse('参数不存在')
  if (
    input.shopId &&
    !ownShops({ ...request, input: { ouId: input.ouId } }).some(({ id }) => id === Number(input.shopId))
  )
    refuse('您不能设置该店铺的参数')
  if (!input.shopId && !isHeadOffice(user)) refuse('您不能设置组织的参数')
  if (rule && !new RegExp(rule.pattern).test(String(input.showValue))) refuse(`${paraName}：${rule.errorMessage}`)
  const key = keyOf(input.ouId, input.shopId, Number(input.paraId))
  const valueBefore = values(world).get(key)
  const isMore = widget === 'comboCheckBox' && valueBefore?.savedAt && Date.now() - valueBefore.savedAt < togetherMs
  const join = (field: 'paraValue' | 'showValue', sign: string) =>
    isMore ? [...new Set([...valueBefore[field].split(sign), String(input[field])])].join(sign) : String(input[field])
  values(world).set(key, {
    paraValue: join('paraValue', ','),
    showValue: join('showValue', '、'),
    ...(widget === 'comboCheckBox' && { savedAt: Date.now() }),
  })
  changes(world).push({
    id: changes(world).length + 1,
    paraId: Number(input.paraId),
    paraCode: `QS${input.paraId}`,
    modifiedBy: user.userName,
    modifiedTime: new Date().toISOString(),
  })
}

/** Whether deposits may be fetched in another shop, by shop. */
const pickUps = (world: World) => world.keep('pickUps', () => new Map<number, boolean>([[11, true]]))
export const pickUpsOf: Method = (request) =>
  success(
    ownShops(request).flatMap(({ id }) => {
      const isOn = pickUps(request.world).get(id)
      return isOn === undefined ? [] : [{ id, propertyValueCode: String(isOn), itemName: isOn ? '是' : '否' }]
    }),
  )
export function savePickUp(request: Request, shopId: number, isOn: boolean) {
  mustHave(request.user, 'quickSettings', 'Update')
  if (!ownShops({ ...request, input: { ouId: request.world.group.ouId } }).some(({ id }) => id === shopId))
    refuse('您不能设置该店铺的参数')
  pickUps(request.world).set(shopId, isOn)
}
