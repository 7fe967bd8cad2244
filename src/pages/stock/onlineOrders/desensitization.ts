import { call, settings, rowsFrom } from '@/api'

/** The values that a platform hides: the method that reveals a single one, and the keys of the field map for its fields. */
const values = {
  receiverName: { method: 'ReceiverNameDecrypt', keys: ['consigneeKey', 'buyerNickKey'] },
  receiverMobile: { method: 'ReceiverMobileDecrypt', keys: ['consigneeMobileKey', 'consigneePhoneKey'] },
  receiverAddress: { method: 'ReceiverAddressDecrypt', keys: ['completeAddressKey'] },
} as const
type Value = keyof typeof values
const names = Object.keys(values) as Value[]

/** The names of the fields in the caller's orders. */
type FieldMap = Partial<
  Record<'valueKey' | 'transCodeKey' | (typeof values)[Value]['keys'][number] | `${Value}Key`, string>
>

type Entry = { orderId: string } & Record<Value, string>

const batchMethods: Record<number, string> = { 79: 'KuaiShouBatchSensitive', 80: 'DouyinBatchSensitive' }

/**
 * The only way to read a consignee whom a platform hides. For one order it requests the value that `valueKey` names; for a
 * list, all values in one request to the platform of the first order. The answers are written into the orders.
 */
export async function desensitization(target: object | object[], map: FieldMap) {
  const textOf = (order: object, field = '') => String((order as Record<string, unknown>)[field] ?? '')
  const orderId = (order: object) => textOf(order, map.transCodeKey ?? 'transCode').split(';')[0]

  if (!Array.isArray(target)) {
    const valueName = names.find((name) => values[name].keys.some((key) => map[key] === map.valueKey))!
    const result = await call.post<string>('omsPort', `OmsSoManagement/${values[valueName].method}`, {
      transCode: orderId(target),
    })
    Object.assign(target, { [map.valueKey!]: result, [`${map.valueKey}Done`]: true })
    return result
  }

  const [firstOrder] = target as { platformId: number; shopId?: number }[]
  const ids = [...new Set(target.map(orderId))]
  const { douYinOrderinfoInputDto } = await call.post<{ douYinOrderinfoInputDto: Entry[] }>(
    'omsPort',
    `OmsSoManagement/${batchMethods[firstOrder.platformId]}`,
    {
      douYinOrderinfoInputDto: ids.map((id) => ({
        orderId: id,
        ...Object.fromEntries(
          names.map((name) => [
            name,
            textOf(
              target.find((order) => orderId(order) === id),
              map[`${name}Key`],
            ),
          ]),
        ),
      })),
      shopId: firstOrder.shopId,
      isSensitive: true,
    },
  )
  const answers = rowsFrom(douYinOrderinfoInputDto)
  for (const order of target) {
    const answer = answers.find((entry) => entry.orderId === orderId(order))
    for (const name of answer ? names : [])
      for (const key of values[name].keys) if (map[key]) Object.assign(order, { [map[key]]: answer![name] })
  }
  return answers
}

/** Sent with requests for which a platform reveals its data. */
export const getTaoBaoDecryptLogDto = () => ({ ati: '00000000', urlType: 0, userIp: settings.userIp })
