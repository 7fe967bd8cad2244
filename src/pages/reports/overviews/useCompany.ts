import { usePage } from '@/platform'
import type { BiQuestion } from '@/reports/bi'
import { useQuestion } from '@/reports/question'
import { useScope } from '@/store'

/** The organisation of an overview, and its period: always today at first. */
export function useCompany() {
  const { query } = usePage()
  const { ouId, ouName } = useScope()
  const companies = query.json<number[]>('ouIds') ?? []
  return useQuestion<BiQuestion>({
    days: 'today',
    ouIds: companies.length || !ouId ? companies : [ouId],
    ouName: query.has('ouName') ? query.text('ouName') : ouName,
  })
}
