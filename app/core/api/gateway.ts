import { GATEWAY_API_HOST } from '../constants'
import { createHttpClient } from '../requests/http'

/** The client of the host that holds the service's newer endpoints. */
export const gatewayClient = createHttpClient(GATEWAY_API_HOST)
