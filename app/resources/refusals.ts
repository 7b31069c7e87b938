import type { ApiError } from '@/core/requests/http'

/** The service keeps what a channel still needs. */
export const NEEDED_ELSEWHERE = -1015

export const refusalOf = ({ message }: ApiError) => message || '删除失败'
