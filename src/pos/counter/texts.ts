import { useTexts, type Translate } from '@/api'

/** The till's texts: those that the back end keeps for the cash register take precedence over the app's. */
export function useTillTexts(): Translate {
  const register = useTexts('POSCashRegister')
  const app = useTexts('MPOS')
  return (key, fallback, ...values) => register(key, app(key, fallback), ...values)
}
