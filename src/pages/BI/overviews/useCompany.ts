import { usePage } from '@/platform'
import { useQuestion, type BiQuestion } from '@/reports'
import { useScope } from '@/store'

/** Whose figures an overview shows. It begins with today, whatever the page before has shown. */
export function useCompany() {
  const { query } = usePage()
  const { ouId, ouName } = useScope()
  const companies = query.json<number[]>('ouIds') ?? []
  return useQuestion<BiQuestion>({
    days: 'today',
    ouIds: companies.length ? companies : [ouId],
    ouName: query.has('ouName') ? query.text('ouName') : ouName,
  })
}
