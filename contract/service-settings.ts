/**
 * Addresses, ids and keys by which this client knows its service. The defaults are those of the development
 * service; an installation overrides them through the `KIVO_SETTINGS` environment variable of the host process.
 */
export interface HostPair {
  test: string
  production: string
}

export interface SigningPair {
  keyId: string
  secret: string
}

export interface ServiceSettings {
  /** Bare domain of the service; links to it and to its subdomains count as the service's own. */
  serviceDomain: string
  webHost: HostPair
  apiHost: HostPair
  botOpenApiHost: HostPair
  gatewayApiHost: HostPair
  streamkitHost: HostPair
  /** Folder of web images on the image host, ending in `/`. */
  webImageBase: string
  /** Image host for avatars and other uploaded pictures, ending in `/`. */
  imageHost: string
  /** Overrides the download host that otherwise follows from `serviceDomain`. */
  downloadHost: string
  isTest: boolean
  apiKeyPairs: SigningPair[]
}

const both = (address: string): HostPair => ({ test: address, production: address })

export const DEFAULT_SERVICE_PORT = 7450
const local = `http://127.0.0.1:${DEFAULT_SERVICE_PORT}`

export const defaultServiceSettings: ServiceSettings = {
  serviceDomain: 'kivo.example',
  webHost: { test: 'https://test.kivo.example', production: 'https://www.kivo.example' },
  apiHost: both(local),
  botOpenApiHost: both(local),
  gatewayApiHost: both(local),
  streamkitHost: {
    test: 'https://streamkit-test.kivo.example/',
    production: 'https://streamkit.kivo.example/',
  },
  webImageBase: `${local}/kivo_web/`,
  imageHost: `${local}/`,
  downloadHost: '',
  isTest: false,
  apiKeyPairs: [
    { keyId: 'kvdev000001', secret: 'kvdevsecret0000000000000000000000000001a' },
    { keyId: 'kvdev000002', secret: 'kvdevsecret0000000000000000000000000002b' },
    { keyId: 'kvdev000003', secret: 'kvdevsecret0000000000000000000000000003c' },
  ],
}

/** The same settings with every loopback address moved to another origin, such as a service on its own port. */
export function settingsForService(origin: string): Partial<ServiceSettings> {
  const moved = JSON.stringify(defaultServiceSettings).replaceAll(local, origin.replace(/\/+$/, ''))
  return JSON.parse(moved) as ServiceSettings
}
