import type { Text } from '@/api'
import { patch } from '@/common'
import { dictRequest, logisticsRequest } from '@/select'
import type { BillHeader, HeaderForm } from '../bill/kind'
import type { Choice } from './useChoices'

/** How goods travel from one warehouse to another, for `useChoices`. `route` names the page whose rights count. */
export function transportChoices(form: HeaderForm<BillHeader & { inOuId: number | '' }>, route: string) {
  const dictionary = (key: string, title: Text, dictName: string, id: string, name: string): Choice => ({
    request: () => ({ ...dictRequest(key, title[1], dictName), titleLangKey: title[0] }),
    take: (row) => void patch(form.header, { [id]: row.itemValue, [name]: row.itemName }),
  })
  return {
    moveMode: dictionary('moveMode', ['moveModeName', '调拨方式'], 'INV_MOVEMODE', 'moveModeId', 'moveModeName'),
    modeTransport: dictionary(
      'modeTransport',
      ['modeTransport', '运输方式'],
      'TransportMethod',
      'transportModeId',
      'transportModeName',
    ),
    logisticsCompany: {
      request: () => ({
        ...logisticsRequest('logisticsCompany', route, form.header.inOuId),
        ...(route === 'applicationForAllocation' && { title: '物流公司', titleLangKey: 'logisticsCompany' }),
      }),
      take: (row) => void Object.assign(form.header, { logisticsId: row.id, logisticsName: row.contactName }),
    } as Choice,
  }
}
