import { isIP } from 'node:net'
import type { RelayOptions } from './relay'

type Environment = Record<string, string | undefined>

const listOf = (environment: Environment, name: string) =>
  (environment[name] ?? '')
    .split(',')
    .map((item) => item.trim())
    .filter(Boolean)

const originsOf = (environment: Environment, name: string) =>
  listOf(environment, name).map((address) => {
    if (!/^https?:/i.test(address) || !URL.canParse(address))
      throw new Error(`${name}: "${address}" is not an address such as https://gateway.example.com`)
    return new URL(address).origin
  })

const proxiesOf = (environment: Environment) =>
  listOf(environment, 'PROXIES').map((address) => {
    if (!isIP(address.split('/')[0])) throw new Error(`PROXIES: "${address}" is not an address such as 10.0.0.5`)
    return address
  })

/** The real back end that the environment variables name; nothing if the sandbox answers. */
export function relayOptions(environment: Environment): RelayOptions | undefined {
  const [gateway] = originsOf(environment, 'GATEWAY')
  if (!gateway) return undefined
  const otherHosts = originsOf(environment, 'GATEWAY_HOSTS')
  const signInHosts = originsOf(environment, 'SIGN_IN_HOSTS')
  const clientSecret = environment.CLIENT_SECRET
  if (clientSecret && otherHosts.length && !signInHosts.length) {
    throw new Error('SIGN_IN_HOSTS: say which of the hosts sign users in. They alone get the CLIENT_SECRET.')
  }
  return {
    hosts: [...new Set([gateway, ...otherHosts, ...signInHosts])],
    signInHosts: signInHosts.length ? signInHosts : undefined,
    clientSecret,
    proxies: proxiesOf(environment),
  }
}
