import { useTexts } from '@/api'

/** One parameter of a setting, with the widget that edits it and the way it is saved. */
export interface ParamItem {
  paraId: number
  /** The record of the parameter, which is sent unchanged with every save. */
  parameter: Record<string, unknown>
  url: string
  method: string
  batchUrl: string
  batchMethod: string
  /** The part of the address between the gateway and both paths. */
  access?: string | null
  payload: Payload
}

export interface Payload {
  widget: 'ComboBox' | 'checkBox' | 'comboCheckBox' | 'textEditor'
  widgetName: string
  /** The options as the server sends them, and as the fields need them. */
  para?: { showValue: string; paraValue: string | number }[] | null
  list: ParamOption[]
  listener?: { event: 'afterinit' | 'statechange' | 'stopedit'; content: string }[] | null
  rules?: Rule[] | null
  /** The rules only apply when this is true. */
  invisible?: boolean
}

export interface ParamOption {
  /** The widget's name. */
  extra?: string
  label: string
  value: string | number
  checked?: boolean
}

export interface Rule {
  required?: boolean
  pattern?: string
  minLength?: number
  maxLength?: number
  minimum?: number
  maximum?: number
  errorMessage?: string
  message?: string
}

/** A value that is stored for a shop, or for the organisation. */
export interface StoredValue {
  paraId: number
  paraValue?: string | number
  showValue?: string
  paraName?: string
  seq?: number
}

/** The stored values in the form of the fields. */
export const asItems = (items: ParamItem[] | null, storedValues: StoredValue[] = []): ParamItem[] =>
  (items ?? []).map((item) => {
    const { widget, widgetName, para } = item.payload
    const tickedValues = storedValues
      .filter(({ paraId }) => paraId === item.paraId)
      .flatMap(({ paraValue }) => String(paraValue ?? '').split(','))
    const list = (para ?? []).map(({ showValue, paraValue }): ParamOption =>
      widget === 'comboCheckBox'
        ? { label: showValue, value: String(paraValue), checked: tickedValues.includes(String(paraValue)) }
        : { extra: widgetName, label: showValue, value: paraValue },
    )
    return { ...item, payload: { ...item.payload, list } }
  })

/**
 * Whether a text matches a pattern from the server. The expression is created each time: a global one would continue where it stopped,
 * and refuse every other text. A pattern that only the server understands is left to the server.
 */
function fits(text: string, pattern: string) {
  const [, flags = '', source] = /^(?:\(\?([imsu]+)\))?([^]*)$/.exec(pattern.replace(/^\/(.*)\/[a-z]*$/, '$1'))!
  try {
    return new RegExp(source, flags).test(text)
  } catch (error) {
    console.error('parameter rule:', (error as Error).message)
    return true
  }
}

/** Why a value is not right. */
export function faultOf(value: unknown, rules: Rule[] = []): string | undefined {
  const t = useTexts('HomePageAPP')
  const text = Array.isArray(value) ? value.join('') : String(value ?? '')
  const broken = rules.find(({ required, pattern, minLength, maxLength, minimum, maximum }) => {
    if (!text) return required
    if (pattern && !fits(text, pattern)) return true
    return (
      text.length < (minLength ?? 0) ||
      text.length > (maxLength ?? Infinity) ||
      Number(text) < (minimum ?? -Infinity) ||
      Number(text) > (maximum ?? Infinity)
    )
  })
  return (
    broken &&
    (broken.errorMessage ||
      broken.message ||
      (text ? t('oddValue', '填写的内容不符合要求') : t('mustBeFilled', '此项必填')))
  )
}

/** What is chosen, by parameter: the values of the ticked options, or what the field shows. */
export type Chosen = Record<number, string | string[]>
export const chosenIn = (param: ParamItem[], form: Record<string, unknown>): Chosen =>
  Object.fromEntries(
    param.map(({ paraId, payload: { widget, widgetName, list } }) => [
      paraId,
      widget === 'comboCheckBox'
        ? list.flatMap(({ checked, value }) => (checked ? String(value) : []))
        : String(form[widgetName] ?? ''),
    ]),
  )

/** The requests for one parameter: none when it is empty, several when several options are ticked. */
export function valuesFor({ payload: { widget, list } }: ParamItem, chosen: string | string[]) {
  const toParaValue = ({ label, value }: ParamOption) => ({ paraValue: value, showValue: label })
  if (widget === 'comboCheckBox') return list.filter(({ value }) => chosen.includes(String(value))).map(toParaValue)
  if (widget === 'textEditor') return [{ paraValue: chosen, showValue: chosen }]
  const option = list.find(({ label }) => label === chosen)
  return option && ['ComboBox', 'checkBox'].includes(widget) ? [toParaValue(option)] : []
}
