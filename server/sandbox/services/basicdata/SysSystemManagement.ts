import { refuse, service } from '../../service'
import { systemIds } from '../../world/modules'

export default service('everybody', {
  /** The systems that the retailer has bought: MC for prices, EI for invoices. */
  GetAllList: ({ input }) =>
    [
      { systemCode: 'MC', systemName: '价格中心' },
      { systemCode: 'EI', systemName: '电子发票' },
    ].filter((system) => !input.systemCode || system.systemCode === input.systemCode),
  GetAppUserConfig: ({ user }) => (user.systems ?? systemIds).map((systemId, index) => ({ systemId, seq: index + 1 })),
  SaveAppUserConfig({ body, user }) {
    const systems = body as { systemId: number; seq: number }[]
    if (systems.some(({ systemId }) => !systemIds.includes(systemId))) refuse('系统不存在')
    const sent = [...systems].sort((one, other) => one.seq - other.seq).map(({ systemId }) => systemId)
    // The launcher sends only the systems that it shows, so the others are added.
    user.systems = [...sent, ...systemIds.filter((systemId) => !sent.includes(systemId))]
  },
})
