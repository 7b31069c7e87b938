import { ApiError } from '@/core/requests/http'
import { tell } from './list/use-resource-list'

/** The service keeps what a channel still needs. */
export const NEEDED_ELSEWHERE = -1015

/** Tells why something is still there that was to be deleted. */
export function tellKept(error: unknown): void {
  if (error instanceof ApiError && !error.isTold) void tell('删除提示', error.message || '删除失败')
}
